#include "ui_kit/views/editor/transcript/editing/selection_actions.h"

#include "core/waiting/worker.h"
#include "ui_kit/views/editor/model/transcript_diff.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

SelectionActions::SelectionActions(TranscriptViewerDelegate& delegate,
                                   std::shared_ptr<TranscriptContent> content, TextTurn turn,
                                   std::shared_ptr<TranscriptClipboard> clipboard,
                                   std::shared_ptr<TextCorrections> corrections,
                                   std::shared_ptr<DeletionTrims> trims, TranscriptNotices notices)
    : delegate_(delegate),
      content_(std::move(content)),
      turn_(turn),
      clipboard_(std::move(clipboard)),
      corrections_(std::move(corrections)),
      trims_(std::move(trims)),
      notices_(std::move(notices)) {}

void SelectionActions::wordTapped(int word) {
  if (word < 0 || word >= shown().wordCount() || shown().word(word).stateIndex < 0) return;
  // Newer words may wait to be shown.
  const auto state = delegate_.transcript().indexOf(shown().word(word).unitId.value);
  if (!state) return;
  delegate_.setHighlight(*state);
  launch(finish(delegate_.goToStateIndex(*state)), "going to a word");
}

// Words

Task<EditResult> SelectionActions::deleteWords(WordRange words, std::optional<qint64> parkAt) {
  auto self = alive(this);
  const auto states = shown().statesOf(words);
  if (!states) co_return EditResult::NothingToDo;
  co_return co_await turn_.run([&] { return delegate_.deleteAtIndices(*states, parkAt); });
}

Task<EditResult> SelectionActions::cutWords(WordRange words) {
  auto self = alive(this);
  const ShownTranscript before = shown();
  const EditResult copied = co_await clipboard_->copy(words);
  if (copied != EditResult::Applied || isClosed()) co_return copied;
  const auto now = shown().find(words, before);
  co_return now ? co_await deleteWords(*now) : EditResult::Refused;
}

Task<EditResult> SelectionActions::setParagraphStart(int word, bool starts) {
  auto self = alive(this);
  const qint64 state = shown().word(word).stateIndex;
  if (state < 0) co_return EditResult::NothingToDo;
  co_return co_await turn_.run(
      [&] { return starts ? delegate_.addParagraphBreak(state) : delegate_.clearParagraphBreak(state); });
}

Task<EditResult> SelectionActions::insertSilence(WordRange words) {
  auto self = alive(this);
  for (int i = words.end - 1; i >= words.start; i--) {
    const TranscriptWord word = shown().word(i);
    if (!word.isPendingDelete && word.stateIndex >= 0)
      co_return co_await turn_.run([&] { return delegate_.insertSilence(word.stateIndex); });
  }
  co_return EditResult::NothingToDo;
}

Task<EditResult> SelectionActions::resizeSilence(int word, Milliseconds length) {
  auto self = alive(this);
  const TranscriptWord pause = shown().word(word);
  if (!pause.isSilence || pause.isPendingDelete || pause.stateIndex < 0) co_return EditResult::NothingToDo;
  co_return co_await turn_.run([&] { return delegate_.resizeSilence(pause.stateIndex, length); });
}

Task<EditResult> SelectionActions::reset(WordRange words) {
  auto self = alive(this);
  const ShownTranscript before = shown();
  const auto states = before.statesOf(words);
  if (!canReset() || !states) co_return EditResult::NothingToDo;
  const ShownTranscript original(co_await delegate_.getOriginalTranscript());
  const auto units = co_await onWorker([before, original, states] {
    return TranscriptDiff::originalUnitsForSelection(before, original, *states);
  });
  if (isClosed() || !before.snapshot().isSame(shown().snapshot())) co_return EditResult::Cancelled;
  if (!units) {
    TranscriptNotices::resetNeedsWholePhrase();
    co_return EditResult::Refused;
  }
  co_return co_await turn_.run([&] { return delegate_.resetUnits(*units, *states); });
}

void SelectionActions::fixWordTiming(WordRange words) {
  for (int i = words.start; i < words.end; i++) {
    const TranscriptWord word = shown().word(i);
    if (word.isPendingDelete || word.isSilence || word.stateIndex < 0) continue;
    launch(delegate_.openFixWordTimingDialog(word.stateIndex), "adjusting a word");
    return;
  }
}

void SelectionActions::changeSpeaker(WordRange words, QRectF beside) {
  const auto states = words.isEmpty() ? UnitRange() : shown().statesOf(words);
  if (states)
    Q_EMIT speakerChangeRequested(shown().segments()[shown().segmentOf(words.start)], *states, beside);
}

// Time

std::optional<TimeRange> SelectionActions::timeOf(WordRange words) const {
  const auto states = shown().statesOf(words);
  if (!states) return std::nullopt;
  const TimeRange range = shown().snapshot().timeOf(*states);
  return range.isEmpty() ? std::nullopt : std::optional(range);
}

void SelectionActions::exportClip(WordRange words) {
  if (const auto range = timeOf(words)) return Q_EMIT clipExportRequested(*range);
  AppLogger::warning("Export selection skipped: could not resolve a valid time range from the selection");
}

std::optional<VolumeSpan> SelectionActions::volumeSpan(WordRange words) const {
  const auto range = timeOf(words);
  if (!range) return std::nullopt;
  VolumeSpan span{.words = *range, .preview = *range};
  // One listens to two words more on each side.
  const auto isHeard = [](const TranscriptWord& word) { return !word.isSilence && word.end > word.start; };
  for (int i = words.start - 1, found = 0; i >= 0 && found < 2; i--)
    if (const TranscriptWord word = shown().word(i); isHeard(word)) {
      span.preview.start = word.start;
      found++;
    }
  for (int i = words.end, found = 0; i < shown().wordCount() && found < 2; i++)
    if (const TranscriptWord word = shown().word(i); isHeard(word)) {
      span.preview.end = word.end;
      found++;
    }
  return span;
}

// Music

void SelectionActions::separateMusic(int word) {
  if (word < 0 || word >= shown().wordCount()) return;
  std::optional<UnitRange> music;
  shown().forEach(TranscriptUtils::paragraphAround(shown(), word), [&](const TranscriptWord& there, int) {
    if (there.isPendingDelete || !there.hasMusic || there.stateIndex < 0) return;
    music = UnitRange::through(music ? music->first : there.stateIndex, there.stateIndex);
  });
  if (music) launch(finish(delegate_.separateMusic(*music)), "separating music");
}

// Pending edits and changes

void SelectionActions::restoreChange(ChangeId change) {
  if (const auto target = content_->restoreTarget(change))
    launch(finish(turn_.run([&] { return delegate_.restoreUnits(*target); })), "taking back a change");
}

std::optional<EditorPreviewState> SelectionActions::takes(GroupId group) const {
  const QHash<GroupId, EditorPreviewState> all = delegate_.previewStates();
  const auto found = all.constFind(group);
  return found == all.constEnd() ? std::nullopt : std::optional(*found);
}

void SelectionActions::regenerateTakes(GroupId group) { launch(regenerate(group), "making other takes"); }

Task<> SelectionActions::regenerate(GroupId group) {
  auto self = alive(this);
  SpeechResult result{.outcome = EditResult::Failed};
  try {
    result = co_await delegate_.regenerateTtsPreviews(group);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("regenerateTtsPreview failed"), error);
  }
  if (isClosed()) co_return;  // With the editor, its delegate is gone.
  delegate_.reportIfFailed(QStringLiteral("regenerateTtsPreview"), result);
  notices_.takesEnded(result);
}
