#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

namespace engine::listening {

/// From the logarithm of the odds to a chance between 0 and 1.
inline float chanceOf(float odds) { return 1 / (1 + std::exp(-odds)); }

/// A power that is smaller than this is digital silence: it says nothing about the room.
inline constexpr float kSilence = 1e-15f;
inline float decibelsOf(float power) { return 10 * std::log10(power + kSilence); }
inline float powerOf(float decibels) { return std::pow(10.0f, decibels / 10); }

/// Reorders the values. 0 when there are none.
inline float quantile(std::span<float> values, float share) {
  if (values.empty()) return 0;
  const auto at = values.begin() + int64_t(share * float(values.size() - 1));
  std::ranges::nth_element(values, at);
  return *at;
}
inline float quantileOfCopy(std::span<const float> values, float share) {
  std::vector<float> copy(values.begin(), values.end());
  return quantile(copy, share);
}
inline float mean(std::span<const float> values) {
  float sum = 0;
  for (const float value : values) sum += value;
  return values.empty() ? 0 : sum / float(values.size());
}
/// The values from `first` to before `last`, as far as there are some.
inline std::span<const float> part(std::span<const float> values, int first, int last) {
  first = std::clamp(first, 0, int(values.size()));
  return values.subspan(size_t(first), size_t(std::clamp(last, first, int(values.size())) - first));
}

}  // namespace engine::listening
