#include "engine/export/limiter.h"

#include <algorithm>

namespace engine {

namespace {

constexpr int64_t kHold = 480;         ///< 10 ms: the gain is down this long before and after a peak
constexpr int64_t kGlide = kHold / 2;  ///< smoothed twice over this, on both sides

}  // namespace

Limiter::Limiter(float ceiling, bool betweenSamples) : ceiling_(ceiling), peaks_(betweenSamples) {
  static_assert(kReach == kHold + 2 * kGlide + TruePeaks::kReach);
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
  const int64_t last = int64_t(gains_.size()) - TruePeaks::kReach;
  bool isNeeded = false;
  for (int64_t from = TruePeaks::kReach; from < last; from += TruePeaks::kPart) {
    const int64_t count = std::min(TruePeaks::kPart, last - from);
    const auto peaks = peaks_.above(ceiling_, samples + 2 * from, count);
    for (int64_t i = 0; peaks && i < count; ++i) {
      const float peak = (*peaks)[size_t(i)];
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
