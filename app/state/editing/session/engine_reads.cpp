/*
 * Four coroutines read the transcript, the history, the takes and the layers beside the speech
 * from the engine, and each answers a closure that writes what it read into the next state. The
 * state isn't touched while they wait: StateRefresh::run calls the closures later, one after
 * another, inside a single update. They run in the order in which the readers were registered.
 * That order carries meaning: the history closure uses the new transcript's version, and the
 * background closure compares with the composition that the history closure has just written.
 */
#include "app/state/editing/session/engine_reads.h"

#include "app/services/editor/composition_namer.h"
#include "app/services/editor/editor_undo_service.h"
#include "app/state/editing/session/edit_session.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"

namespace {

CompositionInfo compositionOf(const CommitInfo& commit) {
  CompositionInfo composition{
      .commitId = commit.commitId,
      .name = commit.name.value_or(CompositionNamer::fallbackForIndex(commit.commitId)),
      .durationSeconds = commit.durationSeconds,
      .isRaw = commit.isRaw};
  // A time of 0 leaves the field at its default instead of showing 1970.
  if (commit.createdAt > 0) composition.createdAt = QDateTime::fromSecsSinceEpoch(qint64(commit.createdAt));
  return composition;
}

Task<StateChange> readTranscript(EditSession& session, EditScope scope) {
  // A copy, because the answer below is relative to these block ids and has to be merged into the
  // same snapshot, even if the state moves on during the wait.
  const TranscriptSnapshot known = session.state().transcript;
  const TranscriptSnapshot next =
      known.updated(co_await session.engine(scope).getTranscriptBlocks(known.blockIds(), false));
  co_return [=](TranscriptEditState& state) { state.transcript = next; };
}

Task<StateChange> readHistory(EditSession& session, EditScope scope) {
  const OrvoEditorHandle& engine = session.engine(scope);
  // All four are asked for before the first answer is awaited, so none has to wait for another's
  // result.
  auto commits = engine.getCommits();
  auto active = engine.getActiveCommitId();
  auto pending = engine.hasPendingEdits();
  auto steps = EditorUndoService::getJournal(engine);

  QList<CompositionInfo> compositions;
  for (const CommitInfo& commit : co_await commits) compositions.append(compositionOf(commit));
  std::optional<quint64> current = co_await active;
  // Without an active commit the last in the list counts as current. With no commits either it
  // stays empty, and the deeds are given 0.
  if (!current && !compositions.isEmpty()) current = compositions.last().commitId;
  const bool hasPendingEdits = co_await pending;
  const HistoryLists journal = co_await steps;
  co_return [=, &session](TranscriptEditState& next) {
    HistoryState& history = next.history;
    // Has to come before the next line, which overwrites the id that is compared here.
    if (current != history.currentCommitId || !hasPendingEdits) history.selectedGroupId.reset();
    history.currentCommitId = current;
    history.compositions = compositions;
    history.hasPendingEdits = hasPendingEdits;
    history.undoList = journal.undoEntries;
    history.redoList = journal.redoEntries;
    session.deeds().read(current.value_or(0), journal, next.transcript.version());
    // Changes handed to StateRefresh::run are applied after this closure, so what they set in
    // these two fields survives until run looks at them.
    history.inheritMarkerFrom.reset();
    history.keepSourceMarker = false;
  };
}

/// A failure leaves the takes as they are.
Task<StateChange> readTakes(EditSession& session, EditScope scope) {
  QHash<quint64, PreviewState> previews;
  try {
    for (const TtsPreviewStateDto& takes : co_await session.engine(scope).getAllInpaintingPreviews())
      previews[takes.groupId] = PreviewState(takes);
  } catch (const EngineException& error) {
    AppLogger::warning(QStringLiteral("getInpaintingPreviewStates failed"), error);
    // readAll leaves out an empty change, so nothing overwrites the takes.
    co_return StateChange();
  }
  co_return [=](TranscriptEditState& next) { next.text.previews = previews; };
}

/// The level that all background music has: that of the first clip. None without a clip, or when it is gone
/// again.
Task<std::optional<double>> readMusicLevel(EditSession& session, EditScope scope, QStringList separated,
                                           QStringList imported) {
  try {
    // A separated clip goes first; an imported one is asked only when there is none.
    if (!separated.isEmpty()) co_return co_await session.engine(scope).getClipGainDb(separated.first());
    if (!imported.isEmpty())
      co_return co_await session.engine(scope).getBackgroundClipGainDb(imported.first());
  } catch (const EngineException& error) {
    AppLogger::warning(QStringLiteral("getClipGainDb failed for music lever"), error);
  }
  co_return std::nullopt;
}

Task<StateChange> readBackground(EditSession& session, EditScope scope) {
  const OrvoEditorHandle& engine = session.engine(scope);
  auto music = engine.getMusicClips();
  auto added = engine.getBackgroundMusicClips();
  auto noise = engine.hasBackgroundNoise();
  auto noisePending = engine.isNoiseSeparationPending();
  auto sections = engine.getBackgroundNoiseSections();
  auto noiseLevel = engine.getBackgroundNoiseGlobalDb();

  QStringList separated, imported;
  for (const ApiSeparatedMusicClip& clip : co_await music) separated.append(clip.clipId);
  for (const ApiBackgroundClip& clip : co_await added) imported.append(clip.clipId);
  BackgroundState read;
  read.hasBackgroundNoise = co_await noise;
  read.noiseSeparationPending = co_await noisePending;
  read.backgroundNoiseSections = co_await sections;
  read.backgroundNoiseGlobalDb = co_await noiseLevel;
  read.hasSeparatedMusicClips = !separated.isEmpty();
  read.importedMusicClipIds = imported;
  const auto musicLevel = co_await readMusicLevel(session, scope, separated, imported);

  co_return [=, composition = session.state().history.currentCommitId](TranscriptEditState& next) {
    BackgroundState& background = next.sound.background;
    // The whole record is replaced, so whatever wasn't read from the engine has to be carried over
    // from the old one below.
    const BackgroundState before = std::exchange(background, read);
    const bool isSameEdit = next.history.currentCommitId == composition;
    // That no music was found holds only for the composition that was searched, so it is dropped
    // when another one is shown.
    background.lastSeparationFoundNoMusic = before.lastSeparationFoundNoMusic && isSameEdit;
    background.lastSeparationFoundNoNoise = before.lastSeparationFoundNoNoise;
    // Without a clip, or after a failed read, the earlier level stays.
    background.backgroundMusicGlobalDb = musicLevel.value_or(before.backgroundMusicGlobalDb);
  };
}

}  // namespace

void addEngineReads(EditSession& session) {
  // std::ref keeps bind_front from copying the session into each reader.
  for (const auto read : {readTranscript, readHistory, readTakes, readBackground})
    session.refreshes().add(std::bind_front(read, std::ref(session)));
}
