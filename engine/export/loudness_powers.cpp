#include "engine/export/loudness_powers.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// The two filters of ITU-R BS.1770 at 48 kHz: what a head does to sound, and how little of the bass is heard.
constexpr double kHead[] = {1.53512485958697, -2.69169618940638, 1.19839281085285};
constexpr double kHeadBack[] = {-1.69065929318241, 0.73248077421585};
constexpr double kBassBack[] = {-1.99004745483398, 0.99007225036621};
static_assert(kWorkingRate == 48000 && kWorkingChannels == 2);

constexpr size_t kStepsPerBlock = 4;  ///< the standard looks at 400 ms at a time
constexpr double kUnheard = 1e-30;    ///< far below any sample: such numbers would only get slow

double powerAt(double lufs) { return std::pow(10, (lufs + 0.691) / 10); }

}  // namespace

void LoudnessPowers::add(const float* samples, size_t frames) {
  while (frames > 0) {
    const size_t count = std::min<size_t>(frames, kStep - summed_);
    Pair head0 = head_[0], head1 = head_[1], bass0 = bass_[0], bass1 = bass_[1], sum = sum_;
    for (size_t i = 0; i < count; ++i) {
      const Pair in = {samples[2 * i], samples[2 * i + 1]};
      const Pair heard = kHead[0] * in + head0;
      head0 = kHead[1] * in - kHeadBack[0] * heard + head1;
      head1 = kHead[2] * in - kHeadBack[1] * heard;
      const Pair out = heard + bass0;
      bass0 = bass1 - 2 * heard - kBassBack[0] * out;
      bass1 = heard - kBassBack[1] * out;
      sum += out * out;
    }
    head_[0] = head0, head_[1] = head1, bass_[0] = bass0, bass_[1] = bass1, sum_ = sum;
    samples += 2 * count;
    frames -= count;
    summed_ += uint32_t(count);
    if (summed_ < kStep) return;
    powers_.push_back((sum_[0] + sum_[1]) / kStep);
    sum_ = {};
    summed_ = 0;
    for (Pair* const kept : {&head_[0], &head_[1], &bass_[0], &bass_[1]}) {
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
