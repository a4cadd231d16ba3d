/*
 * Loads the waveform of a stretch of audio and publishes it, unless a newer load has overtaken it.
 * When the engine reports more, a stretch with unfinished slots is loaded again after a short
 * wait; a report during a load is remembered until no load runs.
 */
#include "ui_kit/views/editor/word_timing/strip_waveform.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

Task<std::vector<TimelineWaveformSample>> fetch(std::shared_ptr<FixWordTimingDialogActions> actions,
                                                TimeRange window, int buckets) {
  // `actions` is held by value, so it lives as long as the fetch.
  std::vector<TimelineWaveformSample> samples;
  for (const ApiWaveformBucket& bucket : co_await actions->fetchWaveform(window, buckets))
    samples.push_back(waveformSampleOf(bucket));
  co_return samples;
}

}  // namespace

StripWaveform::StripWaveform(std::shared_ptr<FixWordTimingDialogActions> actions, Clock& clock)
    : actions_(std::move(actions)), clock_(clock) {
  connect(actions_.get(), &FixWordTimingDialogActions::waveformChanged, this,
          &StripWaveform::waveformChanged);
}

Task<bool> StripWaveform::load(TimingSpan stretch, double density) {
  auto self = alive(this);
  stretch_ = stretch;
  density_ = density;
  const auto ticket = loads_.next();
  running_++;
  // The stretch is in milliseconds: 1500 becomes 1.5 s. The dot keeps the fraction.
  const TimeRange range{Seconds(stretch.start / 1000.), Seconds(stretch.end / 1000.)};
  const TimelineWaveformRangeResult result = co_await provider_.getForRange(
      [actions = actions_](TimeRange window, int buckets) { return fetch(actions, window, buckets); }, range,
      density);
  running_--;
  const bool newest = ticket.isCurrent() && !result.overtaken;
  if (newest) {
    const bool failed = std::ranges::all_of(
        result.slots, [](const auto& slot) { return slot.status == TimelineWaveformStatus::Failed; });
    publish({result.slots, false, failed});
  }
  if (running_ == 0 && std::exchange(changedMeanwhile_, false)) waveformChanged();
  co_return newest;
}

void StripWaveform::waveformChanged() {
  // The density is 0 until the first load, so there is no stretch to repeat yet.
  if (isClosed() || density_ <= 0) return;
  if (running_ > 0) {
    changedMeanwhile_ = true;
    return;
  }
  const bool complete = std::ranges::all_of(
      state().slots, [](const auto& slot) { return slot.status == TimelineWaveformStatus::Ready; });
  // Failed slots count as incomplete too. One timer gathers all the reports of 100 ms into one
  // load.
  if (complete || wait_) return;
  wait_ = clock_.startTimer(100ms, [this] {
    // Cleared first, so that a later report can start a new timer.
    wait_.reset();
    launch(reload(), "loading more of a word's waveform");
  });
}

Task<> StripWaveform::reload() { co_await load(stretch_, density_); }
