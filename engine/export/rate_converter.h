#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/media/working_form.h"

namespace engine {

/// Brings stereo sound from the working rate to another one. Every frame depends only on those around it, so
/// any part can be made on its own.
class RateConverter {
 public:
  /// How many frames of the sound it needs on both sides of a place.
  static constexpr int64_t kReach = 32;

  explicit RateConverter(uint32_t rate);

  /// The frame of the sound at or before which a frame of the result lies.
  int64_t sourceOf(int64_t frame) const;
  /// `source` begins kReach frames before sourceOf(from).
  void convert(const float* source, int64_t from, size_t frames, float* target) const;

 private:
  static constexpr size_t kTaps = 2 * kReach;

  int64_t sourceStep_ = 1;
  int64_t targetStep_ = 1;
  std::vector<float> taps_;  ///< for each place between two frames; each tap twice, for both channels
};

}  // namespace engine
