/*
 * Loads the waveform slots and the half-second peaks of the visible tracks for the range asked for
 * last, and publishes them by track. One load runs at a time: requests that arrive meanwhile only
 * set a flag, and a 100 ms timer then reloads the newest range once. Each load holds a generation
 * ticket, so clearing or stopping makes it drop its result at the next check. Listeners are told
 * only when the published peaks differ.
 */
#include "app/state/multitrack/multitrack_peaks.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>

#include "core/waiting/failure.h"

using namespace std::chrono_literals;

namespace {

constexpr int kTilesKept = 32;
constexpr double kSlotsInTile = 256;
/// Half a second each.
constexpr double kActivityPerSecond = 2;
// A stretch of more than 4096 seconds (8192 / 2) gets activity peaks that are wider than half a
// second.
constexpr double kMostActivity = 8192;

double reachOf(const TimelineWaveformSlot& slot) {
  return std::max(std::abs(slot.minAmplitude), std::abs(slot.maxAmplitude));
}

Task<std::vector<TimelineWaveformSample>> samplesOf(MultitrackSession session, QString trackId,
                                                    TimeRange window, int count) {
  const auto buckets =
      co_await session.waveform(trackId, window.start.count(), window.end.count(), quint32(count));
  std::vector<TimelineWaveformSample> samples;
  samples.reserve(buckets.size());
  for (const ApiWaveformBucket& bucket : buckets) samples.push_back(waveformSampleOf(bucket));
  co_return samples;
}

}  // namespace

MultitrackPeaks::MultitrackPeaks(OpenSource source, Failed failed, Clock& clock)
    : source_(std::move(source)), failed_(std::move(failed)), clock_(clock) {}

void MultitrackPeaks::setWaveformResolution(double slotsPerSecond) {
  // Zero would make the margin in `peaksOfTrack` infinite. A refused value leaves the last one in
  // place.
  if (std::isfinite(slotsPerSecond) && slotsPerSecond > 0) resolution_ = slotsPerSecond;
}

void MultitrackPeaks::setVisibleTracks(const QStringList& trackIds) {
  QSet<QString> visible(trackIds.begin(), trackIds.end());
  // Order and duplicates don't count. An unset `visible_` equals no set, so even a first empty
  // list gets through and hides all tracks.
  if (visible == visible_) return;
  visible_ = std::move(visible);
  isListSent_ = false;
}

void MultitrackPeaks::loadPeaks(double start, double end) {
  // Kept even when nothing can be loaded now, so that `reload` can use it later.
  wanted_ = Range{start, end};
  if (isLoading_) {
    loadAgain_ = true;
    return;
  }
  if (!(start < end)) return;
  if (auto source = source_()) launch(load(std::move(*source), *wanted_), "Loading the tracks' waveforms");
}

Task<> MultitrackPeaks::load(Source source, Range range) {
  const auto self = alive(this);
  const auto ticket = generation_.next();
  // Still needed after `source` has been moved away.
  const MultitrackSession session = source.session;
  isLoading_ = true;
  const auto failure = co_await failureOf(loadAll(std::move(source), range, ticket));
  isLoading_ = false;
  if (failure && ticket.isCurrent()) failed_(failure);
  if (std::exchange(loadAgain_, false)) refreshSoon();
  // The page went away in the meantime, and what it told the engine to stop has begun again.
  if (!wanted_ && session) co_await session.stopWaveforms();
}

Task<> MultitrackPeaks::loadAll(Source source, Range range, Generation::Ticket ticket) {
  const MultitrackSession& session = source.session;
  source.tracks.removeIf([&](const PreparationTrack& track) { return !isVisible(track.id); });
  std::erase_if(providers_, [&](const auto& entry) { return !isVisible(entry.first); });
  // The flag is set before the wait: if the visible tracks change meanwhile, it is cleared again
  // and the next load sends the new list.
  if (!std::exchange(isListSent_, true)) {
    WireList<QString> ids;
    for (const PreparationTrack& track : std::as_const(source.tracks)) ids << track.id;
    co_await session.setWaveformTracks(ids);
  }
  QHash<QString, TrackPeaks> loaded;
  for (const PreparationTrack& track : std::as_const(source.tracks)) {
    if (!ticket.isCurrent()) co_return;
    loaded.insert(track.id, co_await peaksOfTrack(session, track, range));
  }
  if (!ticket.isCurrent()) co_return;
  // A track outside the range has no slots and counts as complete.
  isComplete_ = std::ranges::all_of(loaded, [](const TrackPeaks& track) {
    return std::ranges::all_of(track.waveform.items(), [](const TimelineWaveformSlot& slot) {
      return slot.status == TimelineWaveformStatus::Ready;
    });
  });
  if (std::exchange(published_, loaded) != loaded) Q_EMIT peaksChanged();
}

Task<TrackPeaks> MultitrackPeaks::peaksOfTrack(MultitrackSession session, PreparationTrack track,
                                               Range range) {
  // A second more to the left, on a grid of half seconds.
  TrackPeaks peaks;
  // For a track at offset 60 and a range from 100.2, floor(39.2 * 2) is 78, so the start is 39
  // seconds. Small scrolls thus keep the same start.
  peaks.start = std::clamp(std::floor((range.start - track.offset - 1) * kActivityPerSecond), 0.0,
                           track.duration * kActivityPerSecond) /
                kActivityPerSecond;
  peaks.end = std::clamp(std::ceil((range.end - track.offset) * kActivityPerSecond), 0.0,
                         std::ceil(track.duration * kActivityPerSecond)) /
              kActivityPerSecond;
  // A range that ends before the track begins gives 0 for both, and the engine isn't asked.
  if (peaks.start >= peaks.end) co_return peaks;

  auto& known = providers_[track.id];
  if (!known) known = std::make_shared<AudioTimelineWaveformProvider>(kTilesKept);
  // A copy, because `clear` can empty the map while this coroutine waits.
  const auto provider = known;
  // At 24 slots a second, 256 / 24 adds about 10.7 seconds on both sides, which are then cut to
  // the track.
  const double margin = kSlotsInTile / resolution_;
  const TimeRange window{Seconds(std::max(range.start - track.offset - margin, 0.0)),
                         Seconds(std::min(range.end - track.offset + margin, track.duration))};
  const auto resolver = [session, id = track.id](TimeRange part, int count) {
    return samplesOf(session, id, part, count);
  };
  auto detailed =
      co_await provider->getForRange(resolver, window, resolution_, {Seconds(0), Seconds(track.duration)});
  for (const TimelineWaveformSlot& slot : detailed.slots) peaks.peaks << reachOf(slot);
  peaks.waveform = WaveformSlots(std::move(detailed.slots));

  const double count =
      std::clamp(std::round((peaks.end - peaks.start) * kActivityPerSecond), 1.0, kMostActivity);
  const auto coarse =
      co_await samplesOf(session, track.id, {Seconds(peaks.start), Seconds(peaks.end)}, int(count));
  // Sound that is still to be computed counts as 0 until a later load.
  for (const TimelineWaveformSample& sample : coarse)
    peaks.activityPeaks << (sample.status == TimelineWaveformStatus::Ready ? reachOf(sample) : 0);
  co_return peaks;
}

void MultitrackPeaks::waveformsChanged() {
  if (isLoading_)
    loadAgain_ = true;
  else if (!isComplete_)
    refreshSoon();
}

void MultitrackPeaks::refreshSoon() {
  if (refresh_ || !wanted_) return;
  refresh_ = clock_.startTimer(100ms, [this] {
    // Without this, `refreshSoon` would take the timer for a running one and never start another.
    refresh_.reset();
    reload();
  });
}

void MultitrackPeaks::reload() {
  if (const auto wanted = wanted_) loadPeaks(wanted->start, wanted->end);
}

void MultitrackPeaks::clear() {
  // A running load can't publish the old sound any more. `wanted_` stays, for `reload`.
  generation_.invalidate();
  for (const auto& [id, provider] : providers_) provider->clear();
  providers_.clear();
  isListSent_ = false;
  isComplete_ = true;
  if (!std::exchange(published_, {}).isEmpty()) Q_EMIT peaksChanged();
}

void MultitrackPeaks::stop() {
  refresh_.reset();
  // Its absence makes a running `load` stop the engine's waveforms when it ends.
  wanted_.reset();
  visible_.reset();
  loadAgain_ = false;
  clear();
}
