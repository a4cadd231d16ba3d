#include "engine/export/true_peaks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {

TruePeaks::TruePeaks(bool betweenSamples) : betweenSamples_(betweenSamples) {
  for (size_t phase = 0; phase < between_.size(); ++phase) {
    double sum = 0;
    std::array<double, kTaps> taps;
    for (int i = 0; i < kTaps; ++i) {
      const double distance = i - kTaps / 2 + 1 - double(phase + 1) / 4;
      const double window = std::cos(std::numbers::pi * distance / kTaps);
      taps[size_t(i)] =
          std::sin(std::numbers::pi * distance) / (std::numbers::pi * distance) * window * window;
      sum += taps[size_t(i)];
    }
    float most = 0;
    for (size_t i = 0; i < kTaps; ++i) {
      between_[phase][i] = float(taps[i] / sum);
      most += std::abs(between_[phase][i]);
    }
    if (betweenSamples) mostBetween_ = std::max(mostBetween_, most);
  }
}

std::optional<std::array<float, TruePeaks::kPart>> TruePeaks::above(float least, const float* samples,
                                                                    int64_t frames) const {
  float loudest = 0;
  for (int64_t i = -2 * kReach; i < 2 * (frames + kReach); ++i)
    loudest = std::max(loudest, std::abs(samples[i]));
  if (loudest * mostBetween_ <= least) return std::nullopt;

  std::array<float, 2 * kPart> highest = {};
  for (int64_t i = 0; i < 2 * frames; ++i) highest[size_t(i)] = std::abs(samples[i]);
  for (size_t phase = 0; phase < between_.size() && betweenSamples_; ++phase) {
    const auto& taps = between_[phase];
    std::array<float, 2 * kPart> values = {};
    for (int tap = 0; tap < kTaps; ++tap) {
      const float* const source = samples + 2 * (tap - kTaps / 2 + 1);
      for (int64_t i = 0; i < 2 * frames; ++i) values[size_t(i)] += taps[size_t(tap)] * source[i];
    }
    for (size_t i = 0; i < values.size(); ++i) highest[i] = std::max(highest[i], std::abs(values[i]));
  }
  std::array<float, kPart> peaks;
  for (size_t i = 0; i < peaks.size(); ++i) peaks[i] = std::max(highest[2 * i], highest[2 * i + 1]);
  return peaks;
}

}  // namespace engine
