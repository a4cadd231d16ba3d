/*
 * Gathers what is needed to correct one word's borders, and sends new borders to the engine.
 * Loading looks the word up in the transcript, asks the engine for its times, then for those of
 * the nearest word on each side, and last for the limits of movement. Without the word's own times
 * there is no result, while a neighbour or limits that can't be read just leave their fields
 * unset. The correction runs as an edit of the session, whose turn supplies the scope and the
 * position.
 */
#include "app/state/editing/text/word_timing.h"

#include <cmath>

#include "app/services/editor/editor_edit_service.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"

namespace {

// Rounds to the nearest: 0.4006 s becomes 401, where a mere cast would cut it to 400.
qint64 milliseconds(double seconds) { return qint64(std::llround(seconds * 1000)); }

std::optional<qint64> milliseconds(std::optional<double> seconds) {
  return seconds ? std::optional(milliseconds(*seconds)) : std::nullopt;
}

bool isSteppable(const TranscriptUnit& unit) { return !unit.isSilence() && !unit.isPendingDelete(); }

/// The nearest word on one side.
std::optional<quint64> wordBeside(const TranscriptSnapshot& transcript, quint64 index, BandSide side) {
  // Signed, so that a step back from index 0 gives -1 and ends the loop. An unsigned index would
  // wrap round to a huge one.
  const qint64 step = side == BandSide::Next ? 1 : -1;
  for (qint64 i = qint64(index) + step; i >= 0 && i < qint64(transcript.size()); i += step)
    if (isSteppable(transcript[quint32(i)])) return i;
  return std::nullopt;
}

}  // namespace

bool isBandEligible(const OrvoUnitInfo& neighbor, BandSide side, const OrvoUnitInfo& word) {
  if (neighbor.audioFileId != word.audioFileId) return false;
  // Seconds of sound between the two, negative where they overlap. NaN fails both comparisons
  // below, so a neighbour without usable times is not eligible.
  const double gap = side == BandSide::Next ? neighbor.start - word.end : word.start - neighbor.end;
  return gap >= -0.05 && gap <= 3.0;
}

Task<std::optional<OrvoUnitInfo>> WordTiming::unitInfo(EditScope scope, quint64 unitId) {
  try {
    // Awaited inside the try, so that a failure of the call itself is caught here and becomes an
    // empty result.
    co_return co_await session_.engine(scope).getUnitInfo(unitId);
  } catch (const EngineException& error) {
    AppLogger::warning(QStringLiteral("getUnitInfo failed for unit %1").arg(unitId), error);
  }
  co_return std::nullopt;
}

Task<std::optional<FixWordTimingSnapshot>> WordTiming::loadFixWordTimingSnapshot(EditScope scope,
                                                                                 quint64 stateIndex) {
  const auto self = alive();
  // Held by value over all the waits, so that both neighbours are sought in the same transcript as
  // the word.
  const TranscriptSnapshot transcript = session_.state().transcript;
  if (!session_.isOpen() || stateIndex >= transcript.size()) co_return std::nullopt;
  const TranscriptUnit word = transcript[quint32(stateIndex)];
  if (!isSteppable(word)) co_return std::nullopt;
  const auto info = co_await unitInfo(scope, word.id());
  if (!info) co_return std::nullopt;

  FixWordTimingSnapshot snapshot{.stateIndex = stateIndex,
                                 .unitId = word.id(),
                                 .text = word.text().toString(),
                                 .startMs = milliseconds(info->start),
                                 .endMs = milliseconds(info->end),
                                 .audioFileId = info->audioFileId,
                                 .gainDb = word.gainDb()};
  // Captures by reference, which holds because each call is awaited while this frame still exists.
  const auto addNeighbor = [&](BandSide side, auto& index, auto& band) -> Task<> {
    const auto beside = wordBeside(transcript, stateIndex, side);
    if (!beside) co_return;
    const TranscriptUnit unit = transcript[quint32(*beside)];
    const auto other = co_await unitInfo(scope, unit.id());
    if (!other) co_return;
    // Set before the band is tested: a word from other audio, or one 5 s away, can be stepped to
    // though it isn't shown.
    index = beside;
    if (isBandEligible(*other, side, *info))
      band = {*beside, unit.text().toString(), milliseconds(other->start), milliseconds(other->end)};
  };
  co_await addNeighbor(BandSide::Prev, snapshot.prevStateIndex, snapshot.prev);
  co_await addNeighbor(BandSide::Next, snapshot.nextStateIndex, snapshot.next);
  try {
    const RecalibrationBounds bounds = co_await session_.engine(scope).getRecalibrationBounds(stateIndex);
    snapshot.minStartMs = milliseconds(bounds.minStartSeconds);
    snapshot.maxEndMs = milliseconds(bounds.maxEndSeconds);
    // Reached only if the call didn't throw. Otherwise this stays false and both limits stay
    // absent.
    snapshot.canRecalibrate = true;
  } catch (const EngineException& error) {
    AppLogger::warning(QStringLiteral("getRecalibrationBounds failed"), error);
  }
  co_return snapshot;
}

Task<Recalibration> WordTiming::recalibrateTargetWord(EditScope scope, quint64 stateIndex, Milliseconds start,
                                                      Milliseconds end) {
  const auto self = alive();
  Recalibration recalibration;
  const auto outcome =
      co_await session_.edit(scope,
                             {.name = "recalibrateTargetWord",
                              .units = UnitRange::at(stateIndex),
                              .needs = EditNeeds::Open,
                              .feature = QStringLiteral("word_timing")},
                             [&](EditTurn turn) -> Task<EditResult> {
                               // Writes to the local above, which outlives the body as the edit is
                               // awaited. If the body doesn't run or the call throws, the outcome
                               // keeps its default, and `result` and `reason` tell what happened.
                               recalibration.outcome = co_await EditorEditService::recalibrateTargetWord(
                                   session_.engine(turn.scope), turn.units.last(), start, end);
                               co_return EditResult::Applied;
                             });
  recalibration.result = outcome.result;
  recalibration.reason = outcome.reason;
  co_return recalibration;
}
