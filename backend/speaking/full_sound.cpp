/*
 * Brings full sound down to the recognisers' rate: one low-pass, built at the first call, is
 * evaluated only at each kFuller-th sample.
 */
#include "backend/speaking/full_sound.h"

#include <cmath>
#include <numbers>

SpeechSamples asSpeech(std::span<const qint16> full) {
  static const LowPass filter(7200. / 48000);
  SpeechSamples speech(full.size() / kFuller);
  for (size_t i = 0; i < speech.size(); i++)
    speech[i] = qint16(std::clamp(std::lround(filter.at(full, ptrdiff_t(i * kFuller))), -32767l, 32767l));
  return speech;
}

LowPass::LowPass(double highest) {
  for (int i = -kReach; i <= kReach; i++) {
    const double angle = std::numbers::pi * i;
    // In the middle the quotient would be 0 / 0; 2 * highest is its limit.
    const double wave = i == 0 ? 2 * highest : std::sin(2 * highest * angle) / angle;
    taps_[size_t(i + kReach)] = float(wave * (0.5 + 0.5 * std::cos(angle / (kReach + 1))));
  }
}
