#pragma once

#include <mutex>
#include <unordered_map>
#include <vector>

#include "engine/edit/editor.h"
#include "engine/media/peak_cache.h"

namespace engine {

/// One slice of a drawn waveform. Amplitudes run from -1 to 1.
struct WaveformSlice {
  PeakCache::Status status = PeakCache::Status::Ready;
  double seconds = 0;
  double low = 0;
  double high = 0;
};

/// Draws the edited timeline at any zoom from stored peaks. Remembers the peaks of the units that it drew:
/// after an edit only what changed is computed again. May be used from any thread.
class WaveformPainter {
 public:
  explicit WaveformPainter(std::shared_ptr<PeakCache> peaks) : peaks_(std::move(peaks)) {}

  /// Equal slices from `start` to `end`, in seconds. Past the end there is silence.
  std::vector<WaveformSlice> draw(const Snapshot& snapshot, double start, double end, uint32_t count);
  /// Equal slices of a stretch of one sound, in seconds.
  std::vector<WaveformSlice> drawSource(const Source& source, double start, double end, uint32_t count);

  /// Drops what was computed, also in the cache.
  void forget();

 private:
  /// Neighbouring units of one speaker as one, at their own gains: a long edit is drawn in few steps.
  struct Bundle {
    size_t first = 0;  ///< in the leaf
    size_t units = 0;
    uint64_t frames = 0;
    double low = 0;
    double high = 0;
  };
  /// The peaks of a leaf's units. A leaf never changes, so they stay right as long as it lives.
  struct LeafPeaks {
    std::shared_ptr<const EditList::Leaf> leaf;
    std::vector<Peak> units;
    std::vector<Bundle> bundles;
    std::vector<uint16_t> bundleOf;  ///< for each unit
  };
  class Drawing;

  PeakCache::Entry peaksOf(const Source& source);

  const std::shared_ptr<PeakCache> peaks_;
  std::mutex mutex_;
  std::unordered_map<const EditList::Leaf*, LeafPeaks> leaves_;
};

/// The noise of a separated clip, as far as it is rendered, on the same timeline. Outside the clip there is
/// silence.
std::vector<WaveformSlice> drawNoise(const Snapshot& snapshot, const PartClip& clip, double start, double end,
                                     uint32_t count);

}  // namespace engine
