/*
 * Replaces words through the delegate, at one place or wherever a text occurs, and tells the user
 * about failures. correct() notes its words in processing_ while new audio is made, and
 * processing() finds them in the text shown at that time. correctAll() scans a copy of the shown
 * text on a worker, finds each match again by its unit ids, and hands over the replacements in one
 * call. Both ask isClosed() before they use the delegate after a wait.
 */
#include "ui_kit/views/editor/transcript/editing/text_corrections.h"

#include "core/waiting/worker.h"

Task<EditResult> TextCorrections::correct(WordRange words, QString text, bool regenerateAudio) {
  auto self = alive(this);
  const ShownTranscript& shown = content_->shown();
  if (!shown.statesOf(words)) co_return EditResult::NothingToDo;
  // Ids and not positions, since the words can move while their audio is made. The check above has
  // already turned away ranges without states.
  const std::pair ends(shown.word(words.start).unitId, shown.word(words.end - 1).unitId);
  if (regenerateAudio) {
    processing_.append(ends);
    Q_EMIT stateChanged();
  }
  const auto states = content_->newest(words);
  // Prepared for both ways of getting no answer: Refused if the words aren't found, Failed if the
  // call throws.
  SpeechResult result{.outcome = states ? EditResult::Failed : EditResult::Refused};
  try {
    if (states) result = co_await delegate_.replaceAtIndices(*states, text, regenerateAudio);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("correct failed"), error);
  }
  // With the editor, its delegate is gone. What comes later is told all the same.
  if (!isClosed() && !result.isOffline) delegate_.reportIfFailed(QStringLiteral("correct"), result);
  // Takes out one entry only. If the same words are corrected twice at once, they stay marked
  // until the second correction ends too.
  if (regenerateAudio && processing_.removeOne(ends)) Q_EMIT stateChanged();
  notices_.correctionEnded(result);
  co_return result.outcome;
}

std::vector<WordRange> TextCorrections::processing() const {
  const ShownTranscript& shown = content_->shown();
  std::vector<WordRange> places;
  // Follows the order in which the corrections began, not that of the text. Ends found at words 1
  // and 2 give the range 1 to 3, its end exclusive. A place that has lost its first or last word
  // is left out.
  for (const auto& [start, end] : processing_) {
    const auto first = shown.wordOfUnit(start), last = shown.wordOfUnit(end);
    if (first && last && *first <= *last) places.push_back({*first, *last + 1});
  }
  return places;
}

// Everywhere

Task<CorrectAllMatcher::Scan> TextCorrections::scan(QString text) const {
  const QStringList cores = CorrectAllMatcher::targetCores(text);
  if (cores.isEmpty()) co_return CorrectAllMatcher::Scan();
  co_return co_await onWorker(
      [cores, shown = content_->shown()] { return CorrectAllMatcher::scan(cores, shown); });
}

Task<int> TextCorrections::occurrences(QString text) {
  auto self = alive(this);
  co_return (co_await scan(text)).occurrences();
}

std::optional<UnitRange> TextCorrections::find(const CorrectAllMatcher::Match& match) const {
  const TranscriptSnapshot snapshot = delegate_.transcript();
  const auto first = match.units.isEmpty() ? std::nullopt : snapshot.indexOf(match.units.front().value);
  // Keeps the loop within the snapshot: 3 units from place 8 would need 11, so with a size of 10
  // there is no match.
  if (!first || *first + match.units.size() > snapshot.size()) return std::nullopt;
  quint32 at = *first;
  // The units must still follow each other without a gap. One that was inserted between them, or
  // is about to be deleted, makes the match void.
  for (const UnitId unit : match.units) {
    const TranscriptUnit there = snapshot[at++];
    if (there.id() != unit.value || there.isPendingDelete()) return std::nullopt;
  }
  return UnitRange::through(*first, at - 1);
}

Task<EditResult> TextCorrections::correctAll(QString from, QString to, bool regenerateAudio) {
  auto self = alive(this);
  if (to.isEmpty() || CorrectAllMatcher::targetCores(from).isEmpty()) co_return EditResult::NothingToDo;
  const CorrectAllMatcher::Scan found = co_await scan(from);
  if (isClosed()) co_return EditResult::Cancelled;
  if (found.matches.empty()) {
    TranscriptNotices::occurrencesSkipped(found, true);
    co_return EditResult::NothingToDo;
  }
  const int matches = int(found.matches.size());
  QList<TranscriptViewerDelegate::Replacement> replacements;
  // Matches that aren't found again are dropped here and counted as failed below: 3 matches with 2
  // replacements start with 1 failure.
  for (const auto& [match, text] : CorrectAllMatcher::replacements(found, to))
    if (const auto states = find(match)) replacements.prepend({*states, text});  // In their order.
  int failed = matches - int(replacements.size());
  // If replaceAll() throws, these stand for its answer and each place counts as failed.
  QList<SpeechResult> results(replacements.size(), {.outcome = EditResult::Failed});
  try {
    results = co_await delegate_.replaceAll(replacements, regenerateAudio);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("correctAll failed"), error);
  }
  // A cancellation or a lost connection ends the evaluation at once, without the summary below,
  // even if earlier places were corrected.
  for (const SpeechResult& result : results) {
    if (!isClosed()) delegate_.reportIfFailed(QStringLiteral("correctAll"), result);
    if (result.outcome == EditResult::Cancelled) co_return EditResult::Cancelled;
    if (result.isOffline) {
      notices_.offline();
      co_return EditResult::Failed;
    }
    failed += result.outcome != EditResult::Applied && result.outcome != EditResult::NothingToDo;
  }
  if (failed > 0)
    TranscriptNotices::notAllCorrected(failed, matches);
  else if (found.occurrences() > matches)
    TranscriptNotices::occurrencesSkipped(found, false);
  // Partial success counts as applied: only if all matches failed, 3 of 3 for instance, is the
  // whole a failure.
  co_return failed == matches ? EditResult::Failed : EditResult::Applied;
}
