/*
 * Translates places in the shown text into places in the newest transcript, because the text on
 * screen can lag behind, and hands the result to the delegate. content_->newest() does the
 * translation; a place that it can't find leads to a refusal or to nothing being done. Coroutines
 * that wait before they edit keep themselves alive, hold a copy of the earlier text, and look for
 * the words again afterwards. Wishes that return no result are started with launch().
 */
#include "ui_kit/views/editor/transcript/editing/selection_actions.h"

#include "bridge/transcript/found_units.h"
#include "core/waiting/worker.h"
#include "ui_kit/views/editor/model/transcript_diff.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

SelectionActions::SelectionActions(TranscriptViewerDelegate& delegate,
                                   std::shared_ptr<TranscriptContent> content,
                                   std::shared_ptr<TranscriptClipboard> clipboard,
                                   std::shared_ptr<TextCorrections> corrections,
                                   std::shared_ptr<DeletionTrims> trims, TranscriptNotices notices)
    : delegate_(delegate),
      content_(std::move(content)),
      clipboard_(std::move(clipboard)),
      corrections_(std::move(corrections)),
      trims_(std::move(trims)),
      notices_(std::move(notices)) {}

// The highlight is set at once, while the jump of the playhead is started and not waited for.
void SelectionActions::wordTapped(int word) {
  const auto state = content_->newest(word);
  if (!state) return;
  delegate_.setHighlight(*state);
  launch(finish(delegate_.goToStateIndex(*state)), "going to a word");
}

// Words

Task<EditResult> SelectionActions::deleteWords(WordRange words, std::optional<int> parkAt) {
  // Both places are looked up before the deletion, so the one behind has to move down by the
  // number of deleted units. With units 3 to 5 deleted and parkAt at unit 6, the playhead waits at
  // 6 - 3 = 3. This holds only for a word behind the deleted ones. A parkAt that isn't found is
  // passed on as none.
  const auto states = content_->newest(words);
  if (!states) co_return EditResult::Refused;
  auto behind = parkAt ? content_->newest(*parkAt) : std::nullopt;
  if (behind) *behind -= states->count();
  co_return co_await delegate_.deleteAtIndices(*states, behind);
}

// Deletes only after the copy was applied, so words that couldn't be copied stay. The text can
// change during the wait; hence `before` is a copy, with which the same words are found in the
// text shown by then.
Task<EditResult> SelectionActions::cutWords(WordRange words) {
  auto self = alive(this);
  const ShownTranscript before = shown();
  const EditResult copied = co_await clipboard_->copy(words);
  if (copied != EditResult::Applied || isClosed()) co_return copied;
  const auto now = shown().find(words, before);
  co_return now ? co_await deleteWords(*now) : EditResult::Refused;
}

Task<EditResult> SelectionActions::setParagraphStart(int word, bool starts) {
  const auto states = content_->newest(WordRange{word, word + 1});
  if (!states) co_return EditResult::Refused;
  co_return co_await (starts ? delegate_.addParagraphBreak(states->first)
                             : delegate_.clearParagraphBreak(states->first));
}

// Goes backwards to the last word that isn't about to be deleted and has a place in the state. For
// words 2 to 4 with 4 pending deletion, that is word 3. Only this one is tried: if it can't be
// found in the newest transcript the edit is refused, and no earlier word takes its place.
Task<EditResult> SelectionActions::insertSilence(WordRange words) {
  for (int i = words.end - 1; i >= words.start; i--) {
    const TranscriptWord word = shown().word(i);
    if (word.isPendingDelete || word.stateIndex < 0) continue;
    const auto state = content_->newest(i);
    co_return state ? co_await delegate_.insertSilence(*state) : EditResult::Refused;
  }
  co_return EditResult::NothingToDo;
}

// NothingToDo means that the word is no pause or is already being deleted; Refused means that the
// pause has no place in the newest transcript.
Task<EditResult> SelectionActions::resizeSilence(int word, Milliseconds length) {
  const TranscriptWord pause = shown().word(word);
  if (!pause.isSilence || pause.isPendingDelete) co_return EditResult::NothingToDo;
  const auto state = content_->newest(word);
  co_return state ? co_await delegate_.resizeSilence(*state, length) : EditResult::Refused;
}

// Waits twice, for the original transcript and for the comparison, and works on `before` all
// along. The states belong to that copy, so they are translated into the delegate's transcript
// only at the end, directly before the edit.
Task<EditResult> SelectionActions::reset(WordRange words) {
  auto self = alive(this);
  const ShownTranscript before = shown();
  const auto states = before.statesOf(words);
  if (!canReset() || !states) co_return EditResult::NothingToDo;
  const ShownTranscript original(co_await delegate_.getOriginalTranscript());
  // The worker gets copies of all it reads, and not `this`, so changes to the shown text meanwhile
  // don't reach it.
  const auto units = co_await onWorker([before, original, states] {
    return TranscriptDiff::originalUnitsForSelection(before, original, *states);
  });
  if (isClosed()) co_return EditResult::Cancelled;
  if (!units) {
    TranscriptNotices::resetNeedsWholePhrase();
    co_return EditResult::Refused;
  }
  const auto now = findAgain(before.snapshot(), delegate_.transcript(), *states);
  co_return now ? co_await delegate_.resetUnits(*units, *now) : EditResult::Refused;
}

// Opens the dialog for the first word that is heard and not about to be deleted, then returns.
// Later words aren't tried, even if this one can't be found in the newest transcript.
void SelectionActions::fixWordTiming(WordRange words) {
  for (int i = words.start; i < words.end; i++) {
    const TranscriptWord word = shown().word(i);
    if (word.isPendingDelete || word.isSilence || word.stateIndex < 0) continue;
    if (const auto state = content_->newest(i))
      launch(delegate_.openFixWordTimingDialog(*state), "adjusting a word");
    return;
  }
}

void SelectionActions::changeSpeaker(WordRange words, QRectF beside) {
  // Without words an empty range is sent, not a missing one, so the signal goes out all the same.
  // words.start must therefore be a valid word also in an empty range: the segment is looked up by
  // it.
  const auto states = words.isEmpty() ? UnitRange() : content_->newest(words);
  if (states)
    Q_EMIT speakerChangeRequested(shown().segments()[shown().segmentOf(words.start)], *states, beside);
}

// Time

std::optional<int> SelectionActions::playheadWord() const {
  // Goes the opposite way to the edits: from the playhead's place in the newest transcript to the
  // shown state, and from there to the word.
  const auto state = content_->shownIndexOf(delegate_.effectiveStateIndex());
  return state ? shown().wordOfState(*state) : std::nullopt;
}

std::optional<TimeRange> SelectionActions::timeOf(WordRange words) const {
  const auto states = content_->newest(words);
  if (!states) return std::nullopt;
  const TimeRange range = delegate_.transcript().timeOf(*states);
  // An empty time range becomes nothing, so callers that get a range can count on its having a
  // length.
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
  const TranscriptSnapshot newest = delegate_.transcript();
  // Has a value here, since timeOf() has just found the same words and nothing is waited for in
  // between.
  const UnitRange states = *content_->newest(words);
  const auto isHeard = [](const TranscriptUnit& unit) { return !unit.isSilence() && !unit.time().isEmpty(); };
  // `i-- > 0` tests before it counts down, so the first unit looked at is the one before the
  // words, and unit 0 is still included. For words at 5 and 6 with a pause at 4, units 3 and 2
  // count and the preview starts with 2. With fewer than two heard units it starts at the farthest
  // one found, or with the words themselves.
  for (quint32 i = states.first, found = 0; i-- > 0 && found < 2;)
    if (isHeard(newest[i])) {
      span.preview.start = newest[i].time().start;
      found++;
    }
  for (quint32 i = states.end, found = 0; i < newest.size() && found < 2; i++)
    if (isHeard(newest[i])) {
      span.preview.end = newest[i].time().end;
      found++;
    }
  return span;
}

// Music

void SelectionActions::separateMusic(int word) {
  if (word < 0 || word >= shown().wordCount()) return;
  std::optional<UnitRange> music;
  // Spans from the first to the last word with music in the paragraph. If states 10 and 12 have
  // music, the range is 10 through 12, with 11 in it whether or not it has music.
  shown().forEach(TranscriptUtils::paragraphAround(shown(), word), [&](const TranscriptWord& there, int) {
    if (there.isPendingDelete || !there.hasMusic || there.stateIndex < 0) return;
    music = UnitRange::through(music ? music->first : there.stateIndex, there.stateIndex);
  });
  if (const auto now = music ? content_->newest(*music) : std::nullopt)
    launch(finish(delegate_.separateMusic(*now)), "separating music");
}

// Pending edits and changes

void SelectionActions::restoreChange(ChangeId change) {
  auto target = content_->restoreTarget(change);
  if (!target) return;
  // The target counts in shown states, so both the place to insert at and the range to replace are
  // translated.
  target->insertAtStateIndex = content_->newestPlace(target->insertAtStateIndex);
  if (target->replaceRange) {
    target->replaceRange = content_->newest(*target->replaceRange);
    // Without the range, the restored words would be added beside those they should replace, so
    // nothing is done.
    if (!target->replaceRange) return;
  }
  launch(finish(delegate_.restoreUnits(*target)), "taking back a change");
}

std::optional<EditorPreviewState> SelectionActions::takes(GroupId group) const {
  // Held in a local so that the iterator stays valid until the value is copied out.
  const QHash<GroupId, EditorPreviewState> all = delegate_.previewStates();
  const auto found = all.constFind(group);
  return found == all.constEnd() ? std::nullopt : std::optional(*found);
}

void SelectionActions::regenerateTakes(GroupId group) { launch(regenerate(group), "making other takes"); }

Task<> SelectionActions::regenerate(GroupId group) {
  auto self = alive(this);
  // Starts as failed, so an exception, which is only logged here, is afterwards reported and told
  // like any other failure.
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
