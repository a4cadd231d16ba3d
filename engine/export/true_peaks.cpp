#include "engine/export/true_peaks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {

namespace {

float highestOf(const float* samples, int64_t frames) {
  float highest = 0;
  for (int64_t i = 0; i < 2 * frames; ++i) highest = std::max(highest, std::abs(samples[i]));
  return highest;
}

/// Of each frame, which `Values` values stand for in each channel.
template <int Values>
std::optional<std::array<float, TruePeaks::kPart>> peaksOf(const float* values, int64_t frames) {
  std::array<float, TruePeaks::kPart> peaks = {};
  for (int64_t i = 0; i < frames; ++i) peaks[size_t(i)] = highestOf(values + 2 * Values * i, Values);
  return peaks;
}

/// Doubles the rate of a sound: what lies halfway between two frames is made of `Side` on each side.
template <int Side>
class Doubler {
 public:
  Doubler() {
    std::array<double, Side> exact;
    double sum = 0;
    for (int i = 0; i < Side; ++i) {
      const double turn = std::numbers::pi * (i + 0.5), window = std::cos(turn / (2 * Side));
      sum += exact[size_t(i)] = std::sin(turn) / turn * window * window;
    }
    for (size_t i = 0; i < Side; ++i) {
      taps_[i] = float(exact[i] / (2 * sum));
      most_ += 2 * std::abs(taps_[i]);
    }
  }

  /// How far a sound can rise above its frames.
  float most() const { return most_; }

  /// Writes twice as many frames. It needs to see `Side` more before and after them.
  void apply(const float* samples, int64_t frames, float* doubled) const {
    std::array<float, 4 * TruePeaks::kPart> between = {};
    for (int tap = 0; tap < Side; ++tap) {
      const float* const before = samples - 2 * tap;
      const float* const behind = samples + 2 * (tap + 1);
      for (int64_t i = 0; i < 2 * frames; ++i)
        between[size_t(i)] += taps_[size_t(tap)] * (before[i] + behind[i]);
    }
    for (int64_t i = 0; i < 2 * frames; i += 2) {
      std::copy_n(samples + i, 2, doubled + 2 * i);
      std::copy_n(&between[size_t(i)], 2, doubled + 2 * i + 2);
    }
  }

 private:
  std::array<float, Side> taps_;
  float most_ = 0;
};

}  // namespace

std::optional<std::array<float, TruePeaks::kPart>> TruePeaks::above(float least, const float* samples,
                                                                    int64_t frames) const {
  if (!betweenSamples_)
    return highestOf(samples, frames) > least ? peaksOf<1>(samples, frames) : std::nullopt;

  static const Doubler<16> doubler;     // hears also what is nearly too high for the rate
  static const Doubler<4> nextDoubler;  // has more room above the sound
  if (highestOf(samples - 2 * kReach, frames + 2 * kReach) * doubler.most() <= least) return std::nullopt;
  // With two more frames on both sides, which the next step needs to see.
  std::array<float, 2 * 2 * (kPart + 4)> twice;
  doubler.apply(samples - 2 * 2, frames + 4, twice.data());
  constexpr float kAbove = 1.4143f;  // How far a sound can rise between its samples at twice the rate.
  if (highestOf(twice.data(), 2 * (frames + 4)) * kAbove <= least) return std::nullopt;
  std::array<float, 2 * 4 * kPart> fourTimes;
  nextDoubler.apply(&twice[2 * 2 * 2], 2 * frames, fourTimes.data());
  return peaksOf<4>(fourTimes.data(), frames);
}

}  // namespace engine
