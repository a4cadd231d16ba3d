/*
 * Connects the text view with the editing state, in two directions. State changes and playhead
 * moves come in through follow() and playheadMoved(), which compare them with what was shown last
 * and emit one signal for each kind of difference. Commands go out to the part of the cubit in
 * charge, with the view's signed indices and typed ids turned into the plain numbers used there.
 * Unlike the timeline, this class drops the reasons of refused edits and returns the result alone.
 */
#include "app/state/editor_page/page_transcript.h"

#include "app/l10n/app_localizations.h"
#include "app/services/editor/engine_tool.h"
#include "app/services/engine/engine_reports.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/staged_audio.h"
#include "app/state/editing/text/takes.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_page/page_word_timing.h"
#include "core/reports/crash_reporter.h"
#include "core/values/json_or_empty.h"
#include "core/waiting/finish.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

// What a silence is given when it is inserted; resizeSilence sets another length later.
constexpr Milliseconds kNewSilence(500);

// Both ends are inclusive: the words 3 through 5 become {3, 5}, and a single word 3 becomes {3,
// 3}.
QList<quint64> endsOf(UnitRange words) { return {words.first, words.last()}; }
// No index stays no index, rather than turning into 0, which is a real place.
std::optional<quint64> indexOf(std::optional<qint64> stateIndex) {
  return stateIndex ? std::optional(quint64(*stateIndex)) : std::nullopt;
}
Task<EditResult> resultOnly(Task<EditOutcome> edit) { co_return (co_await edit).result; }

}  // namespace

PageTranscript::PageTranscript(std::shared_ptr<TranscriptEditCubit> editing,
                               std::shared_ptr<PageSpeakers> speakers, TelemetryService& telemetry)
    : editing_(std::move(editing)),
      speakers_(std::move(speakers)),
      telemetry_(telemetry),
      shown_(state()),
      shownWord_(effectiveStateIndex()),
      playhead_(editing_->session().playhead().listen(
          [this](const Playhead& playhead) { playheadMoved(playhead); })) {
  // shown_ and shownWord_ are filled before this connection is made, so the first change is
  // compared with the state the page was opened with.
  connect(&editing_->session(), &CubitBase::stateChanged, this, &PageTranscript::follow);
}

void PageTranscript::follow() {
  // Both sides are copies. A listener that changes the state while a signal goes out runs this
  // method again, and the comparisons further down must still see the pair they started with.
  const TranscriptEditState before = std::exchange(shown_, state());
  const TranscriptEditState now = shown_;
  const auto event = now.history.lastUndoRedoEvent;
  // An undo or redo is passed on even if the text came out equal. The event stays in the state
  // afterwards, so it counts only when it differs from the one before; otherwise each later change
  // would report it again.
  if (!(before.transcript == now.transcript) || (event && event != before.history.lastUndoRedoEvent))
    Q_EMIT dataChanged(event, now.hasArrived);
  // The word can change without the playhead, through the index that was asked for.
  // playheadMoved() shares shownWord_, so whichever of the two comes first sends the tick and the
  // other finds nothing new.
  if (const auto word = effectiveStateIndex(); word != std::exchange(shownWord_, word))
    Q_EMIT playbackTicked(word);
  if (before.speakerLinksVersion != now.speakerLinksVersion) Q_EMIT speakerLinksChanged();
  if (before.text.previews != now.text.previews) Q_EMIT previewsChanged();
  // Announces an import that has arrived or been replaced. One that is gone sends nothing.
  if (now.text.pendingImport && before.text.pendingImport != now.text.pendingImport)
    Q_EMIT pendingImportReady();
  if (before.history.selectedGroupId != now.history.selectedGroupId)
    Q_EMIT selectedGroupChanged(selectedGroupId());
  // The id is compared as well, because copying the same words again leaves the unit ids equal.
  if (before.text.lastCopyId != now.text.lastCopyId || before.text.copiedUnitIds != now.text.copiedUnitIds)
    Q_EMIT copyBufferChanged();
  if (before.playback.isPlaying != now.playback.isPlaying) Q_EMIT isPlayingChanged();
}

void PageTranscript::playheadMoved(const Playhead& playhead) {
  // A seek is reported even within the same word, where the check below sends no tick.
  if (playhead.isSeek) Q_EMIT seeked(playhead.position, playhead.stateIndex);
  if (const auto word = effectiveStateIndex(); word != std::exchange(shownWord_, word))
    Q_EMIT playbackTicked(word);
}

// What is shown

Task<TranscriptSnapshot> PageTranscript::getOriginalTranscript() {
  const OrvoEditorHandle engine = editing_->session().engine(me());
  // Built on an empty snapshot and not on the one shown, so the result is separate from the text
  // being edited.
  co_return TranscriptSnapshot().updated(co_await engine.getTranscriptBlocks({}, true));
}

void PageTranscript::setSeenWords(std::optional<TranscriptSnapshot> words) {
  // Kept with the pending edits and not in this object, which is why the destructor has to clear
  // it.
  editing_->pendingEdits().olderWords().set(std::move(words));
}

Task<QList<UnitId>> PageTranscript::getSoundingPauses(QList<UnitId> pauses) {
  QList<UnitId> sounding;
  // An answer holds so many units; those behind them are asked for next.
  for (qsizetype left = 0; !pauses.isEmpty() && pauses.size() != left;) {
    // Remembers how many were open before the question. With five pauses and an answer for the
    // first three, two remain and a second round asks for those; a round that settles none leaves
    // the number equal and ends the loop, so units the engine doesn't know can't keep it going.
    left = pauses.size();
    // Spans from the first open pause to the last one, so the list has to be in the order of the
    // text.
    const Json span = {pauses.first().value, pauses.last().value};
    const EngineToolReply reply =
        co_await callEngineTool(editing_->session().engine(me()), QStringLiteral("transcript.pauses"),
                                QStringLiteral("inspect_range"), {{"target", {{"unit_span", span}}}});
    for (const Json& unit : listIn(reply.result, "units")) {
      const UnitId id{unit.at("unit_id").get<quint64>()};
      // A silent pause is settled too and has to leave the list, or it would be asked for again.
      pauses.removeOne(id);
      // A unit without this field counts as silent.
      if (optionalBool(unit, "has_sound") == true) sounding << id;
    }
  }
  co_return sounding;
}

QHash<GroupId, EditorPreviewState> PageTranscript::previewStates() const {
  QHash<GroupId, EditorPreviewState> takes;
  for (const PreviewState& each : state().text.previews)
    takes[{each.groupId}] = {.groupId = {each.groupId},
                             .count = each.count,
                             .selected = each.selected,
                             .replacedWordCounts = each.replacedWordCounts,
                             .correctionText = each.correctionText};
  return takes;
}

std::optional<GroupId> PageTranscript::selectedGroupId() const {
  const auto group = state().history.selectedGroupId;
  return group ? std::optional(GroupId{*group}) : std::nullopt;
}

// Playback

std::optional<qint64> PageTranscript::effectiveStateIndex() const {
  // The place the user asked for goes before the playhead, which may still be on its way there.
  // Index 0 counts as asked for, since the test is for presence and not for the value.
  const auto asked = state().playback.optimisticStateIndex;
  return asked ? asked : editing_->session().playhead().value().stateIndex;
}

void PageTranscript::setHighlight(qint64 stateIndex) { editing_->text().setHighlight(quint64(stateIndex)); }

Task<EditResult> PageTranscript::goToStateIndex(qint64 stateIndex, bool startPlayback) {
  // Whatever comes of the move, the caller is told Applied.
  co_await editing_->text().goToStateIndex(me(), quint64(stateIndex), startPlayback);
  co_return EditResult::Applied;
}

// Edits

Task<EditResult> PageTranscript::deleteAtIndices(UnitRange words, std::optional<qint64> parkAt) {
  return resultOnly(editing_->text().deleteAtIndices(me(), endsOf(words), indexOf(parkAt)));
}
Task<SpeechResult> PageTranscript::replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) {
  // The leading colons matter: within this class a plain Replacement is the view's pair of words
  // and text, while the global one is the outcome that knows its speech.
  const ::Replacement replaced =
      co_await editing_->corrections().replaceAtIndices(me(), endsOf(words), text, regenerateAudio);
  co_return replaced.speech();
}
void PageTranscript::expectSpeech(qint64 stateIndex) {
  // Nobody waits for this. It is preparation, and a replacement doesn't depend on its result here.
  launch(editing_->corrections().learnVoice(me(), quint64(stateIndex)), "learning a voice");
}
Task<QList<SpeechResult>> PageTranscript::replaceAll(QList<Replacement> replacements, bool regenerateAudio) {
  QList<Corrections::Place> places;
  for (const auto& [words, text] : replacements) places.append({words, text});
  QList<SpeechResult> results;
  // The transcript goes along with the places because their indices are counted in it. All places
  // are handed over in one call, so no replacement shifts the indices of the next one.
  for (const ::Replacement& replaced :
       co_await editing_->corrections().replaceAll(me(), state().transcript, places, regenerateAudio))
    results.append(replaced.speech());
  co_return results;
}

Task<EditResult> PageTranscript::resetUnits(QList<UnitId> originals, UnitRange words) {
  return editing_->text().resetUnits(me(), valuesOf(originals), words);
}
Task<EditResult> PageTranscript::restoreUnits(TranscriptRestoreTarget target) {
  return editing_->text().restoreUnits(me(), valuesOf(target.unitIds), quint64(target.insertAtStateIndex),
                                       target.replaceRange);
}
Task<EditResult> PageTranscript::insertSilence(qint64 stateIndex) {
  return resultOnly(editing_->text().insertSilence(me(), quint64(stateIndex), kNewSilence));
}
Task<EditResult> PageTranscript::resizeSilence(qint64 stateIndex, Milliseconds length) {
  return resultOnly(editing_->text().resizeSilence(me(), quint64(stateIndex), length));
}
Task<EditResult> PageTranscript::addParagraphBreak(qint64 stateIndex) {
  return editing_->text().addParagraphBreak(me(), quint64(stateIndex));
}
Task<EditResult> PageTranscript::clearParagraphBreak(qint64 stateIndex) {
  return editing_->text().clearParagraphBreak(me(), quint64(stateIndex));
}
Task<EditResult> PageTranscript::separateMusic(UnitRange words) {
  co_return (co_await editing_->separation().separateMusic(me(), words)).result;
}
Task<> PageTranscript::openFixWordTimingDialog(qint64 stateIndex) {
  return PageWordTiming::open(std::make_shared<PageWordTiming>(editing_, telemetry_), quint64(stateIndex));
}

// Pending groups

void PageTranscript::selectGroup(std::optional<GroupId> group) {
  // Clearing the selection needs no work on a group, so it changes the state directly; follow()
  // then signals it like any other selection.
  if (group)
    editing_->pendingEdits().selectGroup(group->value);
  else
    editing_->session().update([](TranscriptEditState& next) { next.history.selectedGroupId.reset(); });
}
Task<EditResult> PageTranscript::acceptGroup(GroupId group) {
  return editing_->pendingEdits().acceptGroup(me(), group.value);
}
Task<EditResult> PageTranscript::discardGroup(GroupId group) {
  return editing_->pendingEdits().discardGroup(me(), group.value);
}
Task<std::optional<GroupId>> PageTranscript::retargetPendingDelete(GroupId group, UnitRange words) {
  // The answer is the group to go on with, or none. Callers should use it in place of the id they
  // passed in.
  const auto moved = co_await editing_->pendingEdits().retargetPendingDelete(me(), group.value, words);
  co_return moved ? std::optional(GroupId{*moved}) : std::nullopt;
}
void PageTranscript::selectTtsPreview(GroupId group, int take) {
  // Launched without a wait, so the view learns of the chosen take through previewsChanged and not
  // from this call.
  launch(finish(editing_->takes().selectTtsPreview(me(), group.value, take)), "choosing a take");
}
Task<SpeechResult> PageTranscript::regenerateTtsPreviews(GroupId group) {
  return editing_->takes().regenerateTtsPreviews(me(), group.value);
}
Task<std::optional<TimeRange>> PageTranscript::playTtsPreviewVariant(GroupId group, int take) {
  return editing_->takes().playTtsPreviewVariant(me(), group.value, take);
}
Task<> PageTranscript::endTtsPreviewSession(GroupId group) {
  return editing_->takes().endTtsPreviewSession(me(), group.value);
}

// Copying

Task<EditResult> PageTranscript::copyUnitsForStateRange(UnitRange words, QString copyId,
                                                        QString textPreview) {
  // Returns no result of its own; the new buffer shows up in the state and is signalled from
  // there.
  editing_->copyPaste().copyUnitsForStateRange(words, copyId, textPreview);
  co_return EditResult::Applied;
}
Task<EditResult> PageTranscript::pasteCopiedUnitsAfter(std::optional<qint64> stateIndex) {
  // Having no index is passed on as such and not replaced by a place.
  return editing_->copyPaste().pasteCopiedUnitsAfter(me(), indexOf(stateIndex));
}
Task<EditResult> PageTranscript::pasteCopiedUnitsReplacing(UnitRange words) {
  return editing_->copyPaste().pasteCopiedUnitsReplacing(me(), endsOf(words));
}
Task<SpeechResult> PageTranscript::pasteInpaintAfter(std::optional<qint64> stateIndex, QString text) {
  return editing_->copyPaste().pasteInpaintAfter(me(), indexOf(stateIndex), text);
}
Task<SpeechResult> PageTranscript::pasteInpaintReplacing(UnitRange words, QString text) {
  return editing_->copyPaste().pasteInpaintReplacing(me(), endsOf(words), text);
}

// Imported sound

Task<EditResult> PageTranscript::insertStagedAudioAtPosition(qint64 stateIndex) {
  return editing_->stagedAudio().insertStagedAudioAtPosition(me(), quint64(stateIndex));
}
Task<EditResult> PageTranscript::moveImport(UnitId unit, qint64 stateIndex) {
  return editing_->clips().moveImport(me(), unit.value, quint64(stateIndex));
}
Task<EditResult> PageTranscript::removeImport(UnitId unit) {
  // Holds the cubit through the question. The page can be closed while the sheet is open, so
  // nothing after the wait may touch a member or me().
  const auto editing = editing_;
  const auto place = state().transcript.indexOf(unit.value);
  // A unit that has already left the text is settled before the user is asked anything.
  if (!place) co_return EditResult::NothingToDo;
  const bool isConfirmed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete imported audio?"),
       .description = AppLocalizations::importedAudioDeleteDescription(
           nameOfImport(state().transcript[*place].importFilename())),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  // A session that was closed during the question counts as a cancelled deletion.
  if (!isConfirmed || !editing->session().isOpen()) co_return EditResult::Cancelled;
  // The scope is taken anew after the wait, and the import is named by its unit id, since its
  // place may have moved while the sheet was open.
  co_return co_await editing->clips().removeImport(editing->scope(), unit.value);
}

void PageTranscript::reportEngineError(const QString& operation, const QString& failure) {
  // The engine's text is redacted before it goes into the message, because that same message is
  // both logged and sent with the crash report.
  const QString message =
      QStringLiteral("editor engine failure (%1): %2").arg(operation, redactedEngineText(failure));
  AppLogger::error(message);
  // The fingerprint leaves out the failure text, so failures of one operation are grouped together
  // even when their wording differs.
  CrashReporter::instance().capture(
      {.message = message, .fingerprint = {QStringLiteral("editor-engine"), operation}});
}
