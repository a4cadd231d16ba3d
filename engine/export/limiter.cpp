#include "engine/export/limiter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {

namespace {

constexpr int64_t kHold = 480;         ///< 10 ms: the gain is down this long before and after a peak
constexpr int64_t kGlide = kHold / 2;  ///< smoothed twice over this, on both sides
constexpr int64_t kPart = 64;          ///< frames that are looked at together

}  // namespace

Limiter::Limiter(float ceiling, bool betweenSamples) : ceiling_(ceiling), betweenSamples_(betweenSamples) {
  static_assert(kReach == kHold + 2 * kGlide + kTaps / 2);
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

void Limiter::apply(float* samples, int64_t frames) {
  gains_.assign(size_t(frames + 2 * kReach), kFull);
  if (!findGains(samples)) return;
  holdGains();
  smoothGains();
  for (int64_t i = kReach; i < kReach + frames; ++i) {
    const int32_t gain = gains_[size_t(i)];
    if (gain == kFull) continue;
    samples[2 * i] *= float(gain) / float(kFull);
    samples[2 * i + 1] *= float(gain) / float(kFull);
  }
}

/// The gain that each frame needs for itself.
bool Limiter::findGains(const float* samples) {
  constexpr int64_t kBorder = kTaps / 2;
  const auto frames = int64_t(gains_.size());
  bool isNeeded = false;
  for (int64_t from = kBorder; from < frames - kBorder; from += kPart) {
    const int64_t count = std::min(kPart, frames - kBorder - from);
    float loudest = 0;
    for (int64_t i = 2 * (from - kBorder); i < 2 * (from + count + kBorder); ++i)
      loudest = std::max(loudest, std::abs(samples[i]));
    if (loudest * mostBetween_ <= ceiling_) continue;

    std::array<float, 2 * kPart> peaks = {};
    for (int64_t i = 0; i < 2 * count; ++i) peaks[size_t(i)] = std::abs(samples[2 * from + i]);
    for (size_t phase = 0; phase < between_.size() && betweenSamples_; ++phase) {
      const auto& taps = between_[phase];
      std::array<float, 2 * kPart> values = {};
      for (int tap = 0; tap < kTaps; ++tap) {
        const float* source = samples + 2 * (from + tap - kTaps / 2 + 1);
        for (int64_t i = 0; i < 2 * count; ++i) values[size_t(i)] += taps[size_t(tap)] * source[i];
      }
      for (size_t i = 0; i < values.size(); ++i) peaks[i] = std::max(peaks[i], std::abs(values[i]));
    }
    for (int64_t i = 0; i < count; ++i) {
      const float peak = std::max(peaks[size_t(2 * i)], peaks[size_t(2 * i + 1)]);
      if (peak <= ceiling_) continue;
      gains_[size_t(from + i)] = int32_t(double(ceiling_) / peak * kFull);
      isNeeded = true;
    }
  }
  return isNeeded;
}

/// The lowest gain within kHold on both sides: the minimum of two runs of minima, one from each side.
void Limiter::holdGains() {
  constexpr size_t kWidth = 2 * kHold + 1;
  const size_t frames = gains_.size();
  fromLeft_ = gains_;
  for (size_t i = 1; i < frames; ++i) {
    if (i % kWidth != 0) fromLeft_[i] = std::min(fromLeft_[i], fromLeft_[i - 1]);
  }
  for (size_t i = frames - 1; i-- > 0;) {
    if ((i + 1) % kWidth != 0) gains_[i] = std::min(gains_[i], gains_[i + 1]);
  }
  for (size_t i = frames - kHold; i-- > kHold;) gains_[i] = std::min(gains_[i - kHold], fromLeft_[i + kHold]);
}

/// The mean over kGlide on both sides, twice.
void Limiter::smoothGains() {
  const size_t frames = gains_.size();
  sums_.resize(frames + 1);
  for (int round = 0; round < 2; ++round) {
    sums_[0] = 0;
    for (size_t i = 0; i < frames; ++i) sums_[i + 1] = sums_[i] + gains_[i];
    for (size_t i = kGlide; i + kGlide < frames; ++i)
      gains_[i] = int32_t((sums_[i + kGlide + 1] - sums_[i - kGlide]) / (2 * kGlide + 1));
  }
}

}  // namespace engine
