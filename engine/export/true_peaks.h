#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace engine {

/// How high stereo sound gets, also between its samples.
class TruePeaks {
 public:
  static constexpr int64_t kReach = 8;  ///< how many frames before and after a part it needs to see
  static constexpr int64_t kPart = 64;  ///< frames that are looked at together

  /// Without `betweenSamples` only the samples themselves count.
  explicit TruePeaks(bool betweenSamples = true);

  /// The peak of each of up to kPart frames, unless none can be above `least`: that costs nearly nothing.
  std::optional<std::array<float, kPart>> above(float least, const float* samples, int64_t frames) const;

 private:
  static constexpr int kTaps = 2 * kReach;

  const bool betweenSamples_;
  std::array<std::array<float, kTaps>, 3> between_;  ///< interpolates at a quarter, half and three quarters
  float mostBetween_ = 1;                            ///< how far a value between samples can rise above them
};

}  // namespace engine
