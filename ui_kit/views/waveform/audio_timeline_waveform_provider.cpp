/*
 * Answers requests for a window of a waveform from cached tiles, and fills the gaps through the
 * resolver. getForRange() turns the window into bucket and tile numbers, lets missingRuns() group
 * what is incomplete, awaits one run after the other and passes the samples to store(), then
 * collects the slots. `tiles_` holds the tiles in order of use and `byIndex_` points into it, so
 * both must change together. After each wait the generation ticket is checked before a member is
 * touched.
 */
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr int tileBuckets = 256, runTiles = 16;
constexpr double mostBuckets = 1 << 20;  // No screen is as wide.

bool isReady(const TimelineWaveformSlot& slot) { return slot.status == TimelineWaveformStatus::Ready; }

Task<std::vector<TimelineWaveformSample>> ask(const WaveformResolver& resolver, TimeRange window,
                                              int bucketCount) {
  try {
    co_return co_await resolver(window, bucketCount);
  } catch (const std::exception&) {
    co_return {};  // The slots count as failed, and are asked for again.
  }
}

}  // namespace

// At density 100, tile 1 spans 2.56 to 5.12 seconds, less what lies outside the source.
TimeRange AudioTimelineWaveformProvider::Tiling::span(qint64 first, qint64 last) const {
  const auto edge = [this](qint64 tile) { return Seconds(double(tile) * tileBuckets / density); };
  return {std::max(source.start, edge(first)), std::min(source.end, edge(last + 1))};
}

int AudioTimelineWaveformProvider::Tiling::slotCount(qint64 tile) const {
  // A tile that the source cuts to 0.24 seconds has 24 slots at density 100. There is at least
  // one, since missingRuns() would take a tile without slots for complete.
  return int(std::clamp(std::round(span(tile, tile).length().count() * density), 1.0, double(tileBuckets)));
}

// The arguments are taken by value: the coroutine still needs them after it has waited, when the
// caller's own may be gone.
Task<TimelineWaveformRangeResult> AudioTimelineWaveformProvider::getForRange(WaveformResolver resolver,
                                                                             TimeRange window, double density,
                                                                             TimeRange source) {
  if (!std::isfinite(window.start.count()) || !std::isfinite(window.end.count()) || window.isEmpty() ||
      !std::isfinite(density) || density <= 0)
    co_return {};
  const double firstBucket = std::floor(std::max(source.start, window.start).count() * density);
  const double endBucket = std::ceil(std::min(source.end, window.end).count() * density);
  // The negated comparison also catches a window that lies wholly outside the source, where the
  // end comes before the beginning.
  if (!(endBucket > firstBucket) || endBucket - firstBucket > mostBuckets) co_return {};

  if (const Tiling tiling{density, source}; tiling != tiling_) {
    clear();
    tiling_ = tiling;
  }
  // Taken after the clear() above, which would otherwise make this very request count as
  // overtaken.
  const auto ticket = generation_.current();
  const auto firstTile = qint64(std::floor(firstBucket / tileBuckets));
  const auto endTile = qint64(std::ceil(endBucket / tileBuckets));
  const std::vector<Run> runs = missingRuns(firstTile, endTile);
  for (const Run& run : runs | std::views::reverse) {
    int bucketCount = 0;
    for (qint64 tile = run.first; tile <= run.last; tile++) bucketCount += tiling_.slotCount(tile);
    const auto samples = co_await ask(resolver, tiling_.span(run.first, run.last), bucketCount);
    if (!ticket.isCurrent()) co_return {.overtaken = true};  // Nothing here is sure to live on.
    store(run, samples);
  }

  TimelineWaveformRangeResult result{.fetched = !runs.empty()};
  for (qint64 tile = firstTile; tile < endTile; tile++) {
    const auto known = byIndex_.find(tile);
    // Another request may have dropped the tile while this one waited.
    if (known == byIndex_.end()) continue;
    touch(tile);
    // Slots are compared by their middles, half a bucket away from the borders, so rounding does
    // not decide: 0.105 to 0.2 at density 100 gives the buckets 10 to 19.
    for (const TimelineWaveformSlot& slot : known->second->slots)
      if (slot.timelineSeconds >= firstBucket / density && slot.timelineSeconds < endBucket / density)
        result.slots.push_back(slot);
  }
  // Trimmed after the slots were copied, so a window of more than `maxTiles_` tiles is still
  // answered in full.
  while (int(tiles_.size()) > maxTiles_) {
    byIndex_.erase(tiles_.front().index);
    tiles_.pop_front();
  }
  co_return result;
}

void AudioTimelineWaveformProvider::clear() {
  generation_.invalidate();
  // Density 0 is refused by getForRange(), so the next request finds another tiling and sets its
  // own.
  tiling_ = {};
  tiles_.clear();
  byIndex_.clear();
}

std::vector<AudioTimelineWaveformProvider::Run> AudioTimelineWaveformProvider::missingRuns(
    qint64 firstTile, qint64 endTile) const {
  std::vector<qint64> missing;
  for (qint64 tile = firstTile; tile < endTile; tile++) {
    const auto known = byIndex_.find(tile);
    if (known == byIndex_.end() || !std::ranges::all_of(known->second->slots, isReady))
      missing.push_back(tile);
  }
  // Each run reaches over what is present in between: one long request costs less than many short ones.
  std::vector<Run> runs;
  for (const qint64 tile : missing) {
    // Runs are counted in steps of 16 from the first missing tile. With 43 and 99 missing, 99
    // falls to 43 + 56 / 16 * 16 = 91, which gives the runs 43 to 58 and 91 to 99.
    const qint64 first = missing.front() + (tile - missing.front()) / runTiles * runTiles;
    if (runs.empty() || runs.back().first != first)
      runs.push_back({first, std::min(first + runTiles - 1, missing.back())});
  }
  return runs;
}

void AudioTimelineWaveformProvider::store(const Run& run,
                                          const std::vector<TimelineWaveformSample>& samples) {
  size_t next = 0;
  for (qint64 index = run.first; index <= run.last; index++) {
    const TimeRange span = tiling_.span(index, index);
    const int count = tiling_.slotCount(index);
    if (!byIndex_.contains(index))
      byIndex_[index] = tiles_.insert(
          tiles_.end(),
          {index, std::vector<TimelineWaveformSlot>(count, {.status = TimelineWaveformStatus::Failed})});
    std::vector<TimelineWaveformSlot>& slots = byIndex_[index]->slots;
    for (int i = 0; i < count; i++, next++) {
      // `next` moves on here too: the samples cover the whole run, including slots that were ready
      // before.
      if (isReady(slots[i])) continue;
      TimelineWaveformSlot slot{.status = TimelineWaveformStatus::Failed};
      if (next < samples.size() && std::isfinite(samples[next].minAmplitude) &&
          std::isfinite(samples[next].maxAmplitude))
        slot = samples[next];
      // The time comes from the tiling, not from the sample, so a failed slot has its place as
      // well.
      slots[i] = {span.start.count() + (i + 0.5) * span.length().count() / count,
                  std::clamp(slot.minAmplitude, -1.0, 1.0), std::clamp(slot.maxAmplitude, -1.0, 1.0),
                  slot.status};
    }
  }
}

void AudioTimelineWaveformProvider::touch(qint64 tile) {
  // Splicing moves the list node itself, so the iterators in `byIndex_` stay valid.
  tiles_.splice(tiles_.end(), tiles_, byIndex_.at(tile));
}
