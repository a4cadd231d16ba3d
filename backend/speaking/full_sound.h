#pragma once

#include <algorithm>
#include <array>

#include "backend/speech/speech_sound.h"

/// Speech that is to be heard by people has this many samples a millisecond: all that a recording has.
constexpr int kFullSamplesPerMs = 48, kFuller = kFullSamplesPerMs / kSpeechSamplesPerMs;

/// Such a sound as recognisers need it.
SpeechSamples asSpeech(std::span<const qint16> full);

/// Lets only what is low through.
class LowPass {
 public:
  /// `highest` is a share of the samples' rate.
  explicit LowPass(double highest);

  template <class Sample>
  float at(std::span<const Sample> sound, ptrdiff_t place) const {
    float sum = 0;
    const ptrdiff_t first = place - kReach, end = std::min(std::ssize(taps_), std::ssize(sound) - first);
    for (ptrdiff_t i = std::max<ptrdiff_t>(0, -first); i < end; i++)
      sum += taps_[size_t(i)] * float(sound[size_t(first + i)]);
    return sum;
  }

 private:
  static constexpr int kReach = 24;  // samples
  std::array<float, 2 * kReach + 1> taps_;
};
