#include "backend/speaking/full_sound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr int kReach = 24;  // samples
constexpr double kHighest = 7200. / 48000;

/// Lets through what the speech can hold.
std::array<float, 2 * kReach + 1> filter() {
  std::array<float, 2 * kReach + 1> taps;
  for (int i = -kReach; i <= kReach; i++) {
    const double angle = std::numbers::pi * i;
    const double wave = i == 0 ? 2 * kHighest : std::sin(2 * kHighest * angle) / angle;
    taps[size_t(i + kReach)] = float(wave * (0.5 + 0.5 * std::cos(angle / (kReach + 1))));
  }
  return taps;
}

}  // namespace

SpeechSamples asSpeech(std::span<const qint16> full) {
  static const auto taps = filter();
  SpeechSamples speech(full.size() / kFuller);
  for (size_t i = 0; i < speech.size(); i++) {
    const ptrdiff_t first = ptrdiff_t(i * kFuller) - kReach;
    float sum = 0;
    for (ptrdiff_t j = std::max<ptrdiff_t>(0, -first); j < std::ssize(taps) && first + j < std::ssize(full);
         j++)
      sum += taps[size_t(j)] * full[size_t(first + j)];
    speech[i] = qint16(std::clamp(std::lround(sum), -32767l, 32767l));
  }
  return speech;
}
