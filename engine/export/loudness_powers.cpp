#include "engine/export/loudness_powers.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// The two filters of ITU-R BS.1770 at 48 kHz: what a head does to sound, and how little of the bass is heard.
using Taps = std::array<double, 3>;
constexpr Taps kHead = {1.53512485958697, -2.69169618940638, 1.19839281085285};
constexpr Taps kHeadBack = {1, -1.69065929318241, 0.73248077421585};
constexpr Taps kBassBack = {1, -1.99004745483398, 0.99007225036621};
static_assert(kWorkingChannels == 2);

/// The same side of a filter at another rate: the bilinear transform there and back.
Taps atRate(uint32_t rate, const Taps& taps) {
  const double ratio = rate / 48000.0;
  const double flat = taps[0] + taps[1] + taps[2];
  const double slope = 2 * (taps[0] - taps[2]) * ratio;
  const double curve = (taps[0] - taps[1] + taps[2]) * ratio * ratio;
  return {flat + slope + curve, 2 * (flat - curve), flat - slope + curve};
}

Taps scaled(const Taps& taps, double by) { return {taps[0] / by, taps[1] / by, taps[2] / by}; }

constexpr size_t kStepsPerBlock = 4;  ///< the standard looks at 400 ms at a time
constexpr double kUnheard = 1e-30;    ///< far below any sample: such numbers would only get slow

double powerAt(double lufs) { return std::pow(10, (lufs + 0.691) / 10); }

}  // namespace

LoudnessPowers::LoudnessPowers(uint32_t rate)
    : step_(rate / 10),
      head_(atRate(rate, kHead)),
      headBack_(atRate(rate, kHeadBack)),
      bassBack_(atRate(rate, kBassBack)) {
  head_ = scaled(head_, headBack_[0]);
  headBack_ = scaled(headBack_, headBack_[0]);
  bassBack_ = scaled(bassBack_, bassBack_[0]);
}

void LoudnessPowers::add(const float* samples, size_t frames) {
  const Taps head = head_, headBack = headBack_, bassBack = bassBack_;
  while (frames > 0) {
    const size_t count = std::min<size_t>(frames, step_ - summed_);
    Pair head0 = headKept_[0], head1 = headKept_[1], bass0 = bassKept_[0], bass1 = bassKept_[1], sum = sum_;
    for (size_t i = 0; i < count; ++i) {
      const Pair in = {samples[2 * i], samples[2 * i + 1]};
      const Pair heard = head[0] * in + head0;
      head0 = head[1] * in - headBack[1] * heard + head1;
      head1 = head[2] * in - headBack[2] * heard;
      const Pair out = heard + bass0;
      bass0 = bass1 - 2 * heard - bassBack[1] * out;
      bass1 = heard - bassBack[2] * out;
      sum += out * out;
    }
    headKept_[0] = head0, headKept_[1] = head1, bassKept_[0] = bass0, bassKept_[1] = bass1, sum_ = sum;
    samples += 2 * count;
    frames -= count;
    summed_ += uint32_t(count);
    if (summed_ < step_) return;
    powers_.push_back((sum_[0] + sum_[1]) / step_);
    sum_ = {};
    summed_ = 0;
    for (Pair* const kept : {&headKept_[0], &headKept_[1], &bassKept_[0], &bassKept_[1]}) {
      for (int channel = 0; channel < 2; ++channel)
        if (std::abs((*kept)[channel]) < kUnheard) (*kept)[channel] = 0;
    }
  }
}

double LoudnessPowers::loudnessOf(const std::vector<LoudnessPowers>& sounds) {
  const auto meanAbove = [&](double least) {
    double sum = 0;
    size_t count = 0;
    for (const LoudnessPowers& sound : sounds) {
      const std::vector<double>& powers = sound.powers_;
      for (size_t i = kStepsPerBlock; i <= powers.size(); ++i) {
        const double power = (powers[i - 4] + powers[i - 3] + powers[i - 2] + powers[i - 1]) / kStepsPerBlock;
        if (power < least) continue;
        sum += power;
        ++count;
      }
    }
    return count == 0 ? 0 : sum / double(count);
  };
  // Pauses don't count: neither silence, nor what is 10 LU quieter than the rest.
  const double loud = meanAbove(powerAt(-70));
  return loud == 0 ? -HUGE_VAL : 10 * std::log10(meanAbove(std::max(powerAt(-70), loud / 10))) - 0.691;
}

}  // namespace engine
