#pragma once

#include <functional>
#include <limits>
#include <list>
#include <unordered_map>

#include "core/values/units.h"
#include "core/waiting/generation.h"
#include "core/waiting/task.h"
#include "ui_kit/views/waveform/timeline_waveform_slot.h"

/// One bucket of sound, as whoever computes waveforms gives it.
using TimelineWaveformSample = TimelineWaveformSlot;

/// Computes a waveform: one sample for each of `bucketCount` equal parts of `window`, in time order.
using WaveformResolver =
    std::function<Task<std::vector<TimelineWaveformSample>>(TimeRange window, int bucketCount)>;

/// What the engine's flags of a bucket say.
template <class Bucket>
TimelineWaveformStatus waveformBucketStatus(const Bucket& bucket) {
  if (bucket.failed) return TimelineWaveformStatus::Failed;
  return bucket.pending ? TimelineWaveformStatus::Pending : TimelineWaveformStatus::Ready;
}
/// A bucket of the engine as a sample.
template <class Bucket>
TimelineWaveformSample waveformSampleOf(const Bucket& bucket) {
  return {bucket.timelineSeconds, bucket.minAmplitude, bucket.maxAmplitude, waveformBucketStatus(bucket)};
}

struct TimelineWaveformRangeResult {
  /// In ascending time.
  std::vector<TimelineWaveformSlot> slots;
  /// Something was missing or incomplete, and the resolver was asked.
  bool fetched = false;
  /// The sound or the density changed while this waited: keep what you show, a newer request answers.
  bool overtaken = false;
};

/// Keeps what was computed of one waveform, in tiles of 256 buckets, and asks only for what is missing,
/// pending or failed. It belongs to one density at a time: another one begins anew.
class AudioTimelineWaveformProvider {
 public:
  /// The tiles that were used longest ago are forgotten when there are more than `maxTiles`.
  explicit AudioTimelineWaveformProvider(int maxTiles) : maxTiles_(std::max(maxTiles, 1)) {}

  /// The slots of a window, `density` of them for each second. `source` bounds the sound that exists. A
  /// resolver that fails gives failed slots. Nothing for a window or a density that makes no sense.
  Task<TimelineWaveformRangeResult> getForRange(WaveformResolver resolver, TimeRange window, double density,
                                                TimeRange source = {Seconds(0), Seconds(endless)});
  /// To be called when the sound behind the waveform may have changed.
  void clear();

 private:
  static constexpr double endless = std::numeric_limits<double>::infinity();

  /// Where the tiles lie.
  struct Tiling {
    double density = 0;
    TimeRange source;

    TimeRange span(qint64 first, qint64 last) const;
    int slotCount(qint64 tile) const;
    bool operator==(const Tiling&) const = default;
  };
  struct Tile {
    qint64 index;
    std::vector<TimelineWaveformSlot> slots;
  };
  struct Run {
    qint64 first, last;
  };

  std::vector<Run> missingRuns(qint64 firstTile, qint64 endTile) const;
  void store(const Run& run, const std::vector<TimelineWaveformSample>& samples);
  void touch(qint64 tile);

  int maxTiles_;
  Tiling tiling_;
  std::list<Tile> tiles_;  // The one that was used longest ago first.
  std::unordered_map<qint64, std::list<Tile>::iterator> byIndex_;
  Generation generation_;
};
