#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace engine {

/// How high stereo sound gets, also between its samples.
class TruePeaks {
 public:
  static constexpr int64_t kReach = 18;  ///< how many frames before and after a part it needs to see
  static constexpr int64_t kPart = 64;   ///< frames that are looked at together

  /// Without `betweenSamples` only the samples themselves count.
  explicit TruePeaks(bool betweenSamples = true) : betweenSamples_(betweenSamples) {}

  /// The peak of each of up to kPart frames, unless none is above `least`: that costs little.
  std::optional<std::array<float, kPart>> above(float least, const float* samples, int64_t frames) const;

 private:
  const bool betweenSamples_;
};

}  // namespace engine
