#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/export/true_peaks.h"

namespace engine {

/// Keeps stereo sound below a ceiling, also between its samples: it turns the sound down around a peak, and
/// up again, without a click. What comes out depends only on the sound nearby, so any part can be made on its
/// own and is the same to the bit. For one thread.
class Limiter {
 public:
  /// How many frames before and after a part it needs to see.
  static constexpr int64_t kReach = 978;

  /// Of full scale. With `betweenSamples` no value between two samples passes it either.
  explicit Limiter(float ceiling, bool betweenSamples = true);

  /// `samples` are the frames to limit with kReach more on both sides, which stay as they are.
  void apply(float* samples, int64_t frames);

 private:
  bool findGains(const float* samples);
  void holdGains();
  void smoothGains();

  const float ceiling_;
  const TruePeaks peaks_;

  // Gains in units of kFull, so that sums come out the same in any order.
  static constexpr int32_t kFull = 1 << 30;
  std::vector<int32_t> gains_;
  std::vector<int32_t> fromLeft_;
  std::vector<int64_t> sums_;
};

}  // namespace engine
