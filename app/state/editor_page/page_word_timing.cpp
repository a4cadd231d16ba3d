/*
 * Backs a dialog that adjusts the timing and volume of one word. load() keeps a snapshot of the
 * word in shown_, and what the dialog displays, previews, steps to and saves is worked out from
 * it. The transcript can change while the dialog is open, so calls that need the word's position
 * get it from index(), which looks the word up by its unit id. step() and apply() wait for running
 * previews to end before they go on, and both finish by reading a word into shown_ again.
 */
#include "app/state/editor_page/page_word_timing.h"

#include <QScopeGuard>

#include "app/state/editing/playback/previews.h"
#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/text/text_edits.h"
#include "ui_kit/views/editor/word_timing/fix_word_timing_dialog.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

/// As in the source audio.
constexpr Seconds kFarthestNeighbor{3};

std::optional<FixTimingNeighbor> shownNeighbor(const std::optional<FixWordTimingNeighbor>& word) {
  if (!word) return std::nullopt;
  return FixTimingNeighbor{qint64(word->stateIndex), word->text, Milliseconds(word->startMs),
                           Milliseconds(word->endMs)};
}

std::optional<Milliseconds> limit(const std::optional<qint64>& ms) {
  return ms ? std::optional(Milliseconds(*ms)) : std::nullopt;
}

void tellNotSaved() {
  OrvoToast::show(QStringLiteral("Couldn't save word timing"),
                  {.type = OrvoToastType::Error, .autoCloseDuration = 3s});
}

}  // namespace

PageWordTiming::PageWordTiming(std::shared_ptr<TranscriptEditCubit> editing, TelemetryService& telemetry)
    : editing_(std::move(editing)), telemetry_(telemetry) {
  // The waveform service may be absent, and then no waveformChanged() comes from here. The
  // subscription is kept in a member because its callback captures this.
  if (const auto& waveforms = editing_->session().services().waveforms)
    waveforms_ = waveforms->changes().listen([this] { Q_EMIT waveformChanged(); });
}

// Takes the shared pointer by value so that the coroutine owns the dialog through its waits. A
// word that can't be read opens nothing. Previews are ended whether or not the user confirmed, and
// without a result nothing is saved.
Task<> PageWordTiming::open(std::shared_ptr<PageWordTiming> dialog, quint64 stateIndex) {
  if (!co_await dialog->load(stateIndex)) co_return;
  const auto result = co_await showFixWordTimingDialog(dialog);
  co_await dialog->endPreviews();
  if (result) co_await dialog->apply(*result);
}

Task<bool> PageWordTiming::load(quint64 stateIndex) {
  const auto self = shared_from_this();
  const auto word = co_await editing_->wordTiming().loadFixWordTimingSnapshot(editing_->scope(), stateIndex);
  if (word) shown_ = *word;
  co_return word.has_value();
}

FixTimingWord PageWordTiming::word() const {
  return {.text = shown_.text,
          .start = Milliseconds(shown_.startMs),
          .end = Milliseconds(shown_.endMs),
          .previous = shownNeighbor(shown_.prev),
          .next = shownNeighbor(shown_.next),
          .minimumStart = limit(shown_.minStartMs),
          .maximumEnd = limit(shown_.maxEndMs),
          .gain = {shown_.gainDb},
          .canAdjustTiming = shown_.canRecalibrate};
}

Task<WireList<ApiWaveformBucket>> PageWordTiming::fetchWaveform(TimeRange range, int bucketCount) {
  return editing_->waveforms().loadSourceWaveformForUnit(editing_->scope(), index(), range,
                                                         quint32(bucketCount));
}

/// Other edits may have moved it since it was read.
quint64 PageWordTiming::index() const {
  // When the unit is gone, the old position is returned, which may by now hold another word or lie
  // past the end. That is why apply() looks for the unit itself before it edits, and heardWith()
  // checks the size before it reads.
  return editing_->state().transcript.indexOf(shown_.unitId).value_or(shown_.stateIndex);
}

// Listening

Task<> PageWordTiming::previewRange(Milliseconds start, Milliseconds end) {
  co_await editing_->previews().previewTargetWordRange(editing_->scope(), index(), {start, end});
}
Task<std::optional<Milliseconds>> PageWordTiming::previewInContext() {
  // Each end falls back to the word's own index when there is no neighbour near enough, so a word
  // that stands alone is heard alone.
  return editing_->previews().previewTargetWordInContext(
      editing_->scope(), UnitRange::through(heardWith(shown_.prev), heardWith(shown_.next)));
}

/// The neighbour, if nothing long has come between it and the word; else the word itself.
quint64 PageWordTiming::heardWith(const std::optional<FixWordTimingNeighbor>& neighbor) const {
  const TranscriptSnapshot& transcript = editing_->state().transcript;
  // Carries the neighbour's distance in the snapshot over to the present position: with the word
  // read at 10, its neighbour at 8 and the word now at 12, this gives 12 + 8 - 10 = 10. If the
  // result would fall below zero, the unsigned value wraps to a huge one, which the size check on
  // the next line catches.
  const quint64 word = index(), beside = neighbor ? word + neighbor->stateIndex - shown_.stateIndex : word;
  if (std::max(word, beside) >= transcript.size()) return word;
  const TimeRange first = transcript[quint32(std::min(word, beside))].time(),
                  last = transcript[quint32(std::max(word, beside))].time();
  // The gap runs from the end of the earlier word to the start of the later one, whichever side
  // the neighbour is on. An end at 10 s and a start at 12.5 s keep the neighbour; a start at 13.5
  // s leaves it out.
  return last.start - first.end <= kFarthestNeighbor ? beside : word;
}
Task<> PageWordTiming::stopPreview() { return editing_->previews().endTargetWordPreview(editing_->scope()); }
void PageWordTiming::previewGain(Decibels gain) {
  editing_->clips().previewUnitGainLive(editing_->scope(), index(), gain);
}
// Launched without waiting, since the dialog's interface returns void here. endPreviews() makes
// the same call where the end has to be waited for.
void PageWordTiming::endGainPreview() {
  launch(editing_->clips().endUnitGainPreview(editing_->scope(), index()), "ending a preview");
}
Task<> PageWordTiming::endPreviews() {
  const auto self = shared_from_this();
  co_await stopPreview();
  co_await editing_->clips().endUnitGainPreview(editing_->scope(), index());
}

// The words beside it

Task<> PageWordTiming::step(std::optional<quint64> stateIndex) {
  const auto self = shared_from_this();
  // A null index returns before the flag is touched. A second step during the waits finds the flag
  // set and is dropped, and because the guard is made only below, it can't clear the flag of the
  // step that is running.
  if (!stateIndex || std::exchange(isStepping_, true)) co_return;
  bool isRead = false;
  {
    const auto stepped = qScopeGuard([this] { isStepping_ = false; });
    co_await endPreviews();
    isRead = co_await load(*stateIndex);
  }
  // Sent after the inner scope has cleared isStepping_, so a listener that steps again at once
  // isn't turned away. A failed read sends nothing, as the word shown is still the same.
  if (isRead) Q_EMIT wordChanged();
}

// Saving

TelemetryService::Word PageWordTiming::told() const {
  return {.recordingId = editing_->recordingId(),
          .audioFileId = shown_.audioFileId,
          .compositionId = QString::number(editing_->state().history.currentCommitId.value_or(0)),
          .unitId = shown_.unitId,
          .stateIndex = qint64(shown_.stateIndex),
          .text = shown_.text};
}

Task<EditResult> PageWordTiming::apply(FixWordTimingResult result) {
  const auto self = shared_from_this();
  // Copied before the first wait, as shown_ may hold another word afterwards. The telemetry below
  // needs the values from before the edit.
  const FixWordTimingSnapshot before = shown_;
  const TelemetryService::Word word = told();
  co_await endPreviews();
  // Without this check index() would fall back to the old position, and the edit would land on
  // whatever word is there now.
  if (!editing_->state().transcript.indexOf(before.unitId)) {
    tellNotSaved();
    co_return EditResult::Refused;
  }

  EditResult gain = EditResult::NothingToDo;
  if (result.gainChanged) {
    gain = co_await editing_->clips().setUnitGainDb(editing_->scope(), index(), result.gain);
    if (gain == EditResult::Applied)
      telemetry_.recordWordVolumeAdjustment(word, before.gainDb, result.gain.value);
  }
  Recalibration timing{.result = EditResult::NothingToDo};
  // Looked up after the volume edit, which was waited for and may have given the word time to
  // move.
  quint64 now = index();
  if (result.timingChanged && before.canRecalibrate) {
    timing = co_await editing_->wordTiming().recalibrateTargetWord(editing_->scope(), now, result.start,
                                                                   result.end);
    if (timing.result == EditResult::Applied) {
      now = timing.outcome.newStateIndex;
      telemetry_.recordWordTimingRecalibration(word, {before.startMs, before.endMs},
                                               {result.start.count(), result.end.count()},
                                               timing.outcome.leftOutcome, timing.outcome.rightOutcome);
      // What was its first sound may belong to the word before it now, and the next key would take that.
      co_await editing_->text().parkAtUnit(editing_->scope(), before.unitId);
    }
  }
  // Volume and timing are two separate edits, so one can be applied while the other fails. The
  // worse result is returned and at most one message shown; the reload below then shows what was
  // really saved.
  const EditResult all = worstOf({gain, timing.result});
  if (all == EditResult::Failed || all == EditResult::Refused) tellNotSaved();
  co_await load(now);
  co_return all;
}
