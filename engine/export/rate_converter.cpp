/*
 * Resamples with a windowed sinc filter, worked out once for each place a result frame can have
 * between two source frames. The constructor fills this table; convert() only picks a row by phase
 * and sums products, changing nothing in the object.
 */
#include "engine/export/rate_converter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

namespace engine {

namespace {

/// The modified Bessel function of order 0. The library's own writes to a variable that all threads share.
double bessel(double x) {
  // Sums the power series, each term made from the one before, until a term no longer matters to a
  // double.
  double sum = 1;
  for (double term = 1, step = 1; term > 1e-17 * sum; ++step) sum += term *= x * x / (4 * step * step);
  return sum;
}

/// The curve that gives a short filter the steepest edge for its noise.
double window(double place) {
  constexpr double kSteepness = 7;
  return place * place >= 1 ? 0 : bessel(kSteepness * std::sqrt(1 - place * place)) / bessel(kSteepness);
}

}  // namespace

RateConverter::RateConverter(uint32_t rate) {
  const int64_t common = std::gcd(rate, kWorkingRate);
  // The steps are the ratio in lowest terms: from 48000 to 44100 they are 160 and 147, so the
  // phases repeat after 147 result frames.
  sourceStep_ = kWorkingRate / common;
  targetStep_ = rate / common;
  // Nothing above half of the lower rate may be left.
  const double cutoff = std::min(1.0, double(rate) / kWorkingRate) * 0.93;
  for (int64_t phase = 0; phase < targetStep_; ++phase) {
    std::array<double, kTaps> taps;
    for (size_t i = 0; i < kTaps; ++i) {
      const double distance = double(i) - kReach - double(phase) / double(targetStep_);
      const double turn = std::numbers::pi * cutoff * distance;
      taps[i] = (turn == 0 ? 1 : std::sin(turn) / turn) * window(distance / kReach);
    }
    // Makes each phase's taps add up to 1; otherwise a steady level would waver from frame to
    // frame.
    const double sum = std::accumulate(taps.begin(), taps.end(), 0.0);
    for (const double tap : taps) taps_.insert(taps_.end(), 2, float(tap / sum));
  }
}

int64_t RateConverter::sourceOf(int64_t frame) const {
  const int64_t place = frame * sourceStep_;
  // Division rounds towards zero, but frames before the start need rounding down: with steps 160
  // and 147, frame -1 gives -2, not -1.
  return place >= 0 ? place / targetStep_ : (place + 1) / targetStep_ - 1;
}

void RateConverter::convert(const float* source, int64_t from, size_t frames, float* target) const {
  constexpr size_t kLanes = 8;
  const int64_t begin = sourceOf(from);
  for (int64_t frame = from; frame < from + int64_t(frames); ++frame) {
    const int64_t place = sourceOf(frame);
    // Between 0 and targetStep_ - 1, as sourceOf rounds down: with those steps, frame 1 has place
    // 1 and phase 13.
    const int64_t phase = frame * sourceStep_ - place * targetStep_;
    const float* taps = &taps_[size_t(phase) * 2 * kTaps];
    const float* samples = source + 2 * (place - begin);
    // Even lanes are left, odd ones right. Separate sums let the compiler use vector instructions
    // without reordering float additions.
    std::array<float, kLanes> sums = {};
    for (size_t i = 0; i < 2 * kTaps; i += kLanes) {
      for (size_t lane = 0; lane < kLanes; ++lane) sums[lane] += taps[i + lane] * samples[i + lane];
    }
    *target++ = sums[0] + sums[2] + sums[4] + sums[6];
    *target++ = sums[1] + sums[3] + sums[5] + sums[7];
  }
}

}  // namespace engine
