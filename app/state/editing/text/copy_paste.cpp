/*
 * Keeps the ids of copied units in the editing state, and puts those units, or text that is spoken
 * anew, at a place in the transcript. Pasting units ends in `paste`, which makes one edit in the
 * engine and then parks the playhead at the last pasted unit. Pasting text ends in `speak`, which
 * plans the words as a `SpeechPaste` and leaves the rest to `Corrections`. Without an index, both
 * ask `placeAtPlayhead`, which answers with a count of units and not with an index.
 */
#include "app/state/editing/text/copy_paste.h"

#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"
#include "core/reports/logger.h"

void CopyPaste::copyUnitsForStateRange(UnitRange range, const QString& copyId, const QString& textPreview) {
  const TranscriptSnapshot transcript = session_.state().transcript;
  QList<quint64> units;
  for (quint32 i = range.first; i < range.end && i < transcript.size(); ++i)
    if (const TranscriptUnit unit = transcript[i]; !unit.isPendingDelete()) units.append(unit.id());
  // An empty range such as {2, 2} clears all three fields. A range that finds nothing to copy,
  // such as {9000, 9002} in a short transcript, leaves the former copy as it was.
  const bool isForgotten = range.isEmpty();
  if (units.isEmpty() && !isForgotten) return;
  session_.update([&](TranscriptEditState& next) {
    next.text.copiedUnitIds = units;
    next.text.copiedTextPreview = isForgotten ? QString() : textPreview;
    next.text.lastCopyId = isForgotten ? QString() : copyId;
  });
}

// Copied units.

Task<EditResult> CopyPaste::pasteCopiedUnitsReplacing(EditScope scope, QList<quint64> indices) {
  // The indices may come in any order, and what lies between them goes too: those of w8 and w5
  // replace w5 to w8.
  const auto range = rangeOf(indices);
  if (!range) co_return EditResult::NothingToDo;
  co_return co_await paste(scope, *range, Where::Instead);
}

Task<EditResult> CopyPaste::pasteCopiedUnitsAfter(EditScope scope, std::optional<quint64> stateIndex) {
  const auto self = alive();
  if (!stateIndex) {
    const auto place = co_await placeAtPlayhead(scope);
    if (!place) co_return EditResult::NothingToDo;
    // A place of 3 means behind index 2. A place of 0 has no unit to stand behind, so the paste
    // goes before the start instead.
    if (*place == 0)
      co_return co_await paste(scope, InsertionPoint(session_.state().transcript, 0).anchor(), Where::Before);
    stateIndex = *place - 1;
  }
  co_return co_await paste(scope, UnitRange::at(*stateIndex), Where::Behind);
}

Task<EditResult> CopyPaste::paste(EditScope scope, std::optional<UnitRange> place, Where where) {
  const auto self = alive();
  // Taken before the first wait, so that a copy made meanwhile doesn't change what is pasted.
  const QList<quint64> units = session_.state().text.copiedUnitIds;
  if (units.isEmpty()) co_return EditResult::NothingToDo;
  quint64 lastPasted = 0;
  std::optional<quint64> parkAt;
  const auto outcome = co_await session_.edit(
      scope,
      {.name = where == Where::Instead ? "pasteCopiedUnitsReplacing" : "pasteCopiedUnitsAfter",
       .units = place,
       .busy = BusyReason::pasting,
       .feature = QStringLiteral("paste"),
       .failure = QStringLiteral("Couldn't paste these words"),
       .publish =
           [&](TranscriptEditState& next) {
             // Kept as an id, because the index could shift before the playhead is parked.
             if (lastPasted < next.transcript.size()) parkAt = next.transcript[quint32(lastPasted)].id();
           }},
      [&](EditTurn turn) -> Task<EditResult> {
        const quint32 first = where == Where::Behind ? turn.units.last() : turn.units.first;
        const OrvoEditorHandle& engine = session_.engine(turn.scope);
        // Three units behind index 4 come to stand at 5 to 7, so the last is 4 + 3 = 7. In place
        // of index 4 or before it they stand at 4 to 6, so it is 4 + 3 - 1 = 6.
        lastPasted = first + quint64(units.size()) - (where == Where::Behind ? 0 : 1);
        if (where == Where::Instead)
          co_await engine.replaceWithUnitsAndCommit(first, turn.units.last(), units, turn.compositionId);
        else if (where == Where::Before)
          co_await engine.restoreUnitsAndCommit(units, first, turn.compositionId);
        else
          co_await engine.copyUnitsToPositionAndCommit(units, first, turn.compositionId);
        co_return EditResult::Applied;
      });
  co_await text_.parkAtUnit(scope, parkAt);
  co_return outcome.result;
}

// Text that is spoken.

Task<SpeechResult> CopyPaste::pasteInpaintReplacing(EditScope scope, QList<quint64> indices, QString text) {
  const auto range = rangeOf(indices);
  if (!range || text.trimmed().isEmpty()) co_return {.outcome = EditResult::NothingToDo};
  // Handed over as a function, so that it runs after the check for a refusal and inside the `try`
  // of `speak`.
  co_return co_await speak(scope,
                           [&] { return SpeechPaste::replacing(session_.state().transcript, *range, text); });
}

Task<SpeechResult> CopyPaste::pasteInpaintAfter(EditScope scope, std::optional<quint64> stateIndex,
                                                QString text) {
  const auto self = alive();
  if (text.trimmed().isEmpty()) co_return {.outcome = EditResult::NothingToDo};
  if (!stateIndex) {
    const auto place = co_await placeAtPlayhead(scope);
    if (!place || session_.state().transcript.isEmpty()) co_return {.outcome = EditResult::NothingToDo};
    // Places 0 and 1 both give index 0: at the very start the text goes with the first unit, where
    // copied units would go before it.
    stateIndex = std::max<quint64>(*place, 1) - 1;  // It is spoken together with a word.
  }
  co_return co_await speak(
      scope, [&] { return SpeechPaste::after(session_.state().transcript, *stateIndex, text); });
}

Task<SpeechResult> CopyPaste::speak(EditScope scope, std::function<SpeechPaste()> plan) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Analyzed, scope)) co_return {.outcome = EditResult::Refused};
  SpeechPaste paste;
  try {
    paste = plan();
  } catch (const InpaintPasteTooLongException& tooLong) {
    // Tells how many words would have fit, so that this differs from other refusals.
    co_return {.outcome = EditResult::Refused, .maximumWords = tooLong.maxPasteWords};
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("There is nothing to speak the text with"), error);
    co_return {.outcome = EditResult::Failed};
  }
  // The units include the neighbours that are spoken along, and the text repeats their words: "and
  // then" behind "world." replaces that one unit by "world and then."
  const Replacement replacement = co_await corrections_.replaceAtIndices(
      scope, {paste.units.first, paste.units.last()}, paste.text, true, QStringLiteral("paste"));
  co_return replacement.speech();
}

Task<std::optional<quint64>> CopyPaste::placeAtPlayhead(EditScope scope) const {
  if (!session_.isOpen()) co_return std::nullopt;
  // Who has just clicked a word means it, also before playback is there.
  if (const auto clicked = session_.state().playback.optimisticStateIndex) co_return *clicked + 1;
  const TranscriptSnapshot& transcript = session_.state().transcript;
  try {
    const Seconds position(co_await session_.engine(scope).getPlaybackPosition());
    // With the playhead in unit 6 the place is 7, behind it. Where words were just cut out before
    // unit 6 it is 6, so that a paste fills the gap.
    if (const auto index = transcript.indexAt(position))
      co_return text_.isBehindGap(*index) ? *index : *index + 1;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("The playhead couldn't be asked for a paste"), error);
    co_return std::nullopt;
  }
  // No unit lies under the playhead, so the paste goes to the end.
  co_return transcript.size();
}
