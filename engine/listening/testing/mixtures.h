#pragma once

#include <random>

#include "engine/listening/sound.h"

namespace engine::listening {

inline double powerOf(std::span<const float> samples) {
  double sum = 0;
  for (const float sample : samples) sum += double(sample) * sample;
  return sum / double(samples.size());
}
inline double decibels(double ratio) { return 10 * std::log10(ratio + 1e-30); }

/// Adds `other` from a frame on, so many decibels above `loudness`.
inline void mixIn(Samples& samples, const Samples& other, double db, int64_t frame, double loudness) {
  const auto gain = float(std::sqrt(loudness / powerOf(other)) * std::pow(10, db / 20));
  const size_t at = size_t(frame) * 2;
  if (samples.size() < at + other.size()) samples.resize(at + other.size());
  for (size_t i = 0; i < other.size(); ++i) samples[at + i] += gain * other[i];
}

inline Samples minus(Samples samples, const Samples& other) {
  for (size_t i = 0; i < samples.size(); ++i) samples[i] -= other[i];
  return samples;
}

/// How far the sound is `wanted` and nothing else, whatever its gain: the SI-SDR in decibels.
inline double purity(const Samples& sound, const Samples& wanted) {
  double both = 0, alone = 0, rest = 0;
  for (size_t i = 0; i < wanted.size(); ++i) {
    both += double(sound[i]) * wanted[i];
    alone += double(wanted[i]) * wanted[i];
  }
  const double gain = both / alone;
  for (size_t i = 0; i < wanted.size(); ++i) rest += std::pow(sound[i] - gain * wanted[i], 2);
  return decibels(gain * gain * alone / rest);
}

/// Of the time in which a voice speaks, how much of it is more than 8 dB quieter in a sound.
inline double lostSpeech(const Samples& sound, const Samples& voice) {
  constexpr size_t kMoment = size_t(framesOf(0.1)) * 2;
  const double soft = powerOf(voice) * double(kMoment) * 0.03;
  double spoken = 0, lost = 0;
  for (size_t at = 0; at + kMoment <= voice.size(); at += kMoment) {
    double both = 0, alone = 0;
    for (size_t i = at; i < at + kMoment; ++i) {
      both += double(sound[i]) * voice[i];
      alone += double(voice[i]) * voice[i];
    }
    if (alone < soft) continue;
    ++spoken;
    lost += both / alone < 0.4;
  }
  return lost / spoken;
}

/// Where a voice rests for as long as a breath needs.
inline std::vector<Range> pausesOf(const Samples& voice) {
  constexpr int64_t kStep = framesOf(0.01);
  const double quiet = powerOf(voice) * 1e-3;
  std::vector<Range> found = {{0, 0}};
  for (int64_t at = 0; (at + kStep) * 2 <= int64_t(voice.size()); at += kStep) {
    if (powerOf({&voice[size_t(at) * 2], size_t(kStep) * 2}) > quiet)
      found.push_back({at + kStep, at + kStep});
    else
      found.back().end = at + kStep;
  }
  std::erase_if(found, [](Range range) { return range.frames() < framesOf(0.15); });
  return found;
}

inline Samples whiteNoise(double seconds) {
  std::mt19937 random(7);
  std::normal_distribution<float> values;
  Samples noise(size_t(framesOf(seconds)) * 2);
  for (float& sample : noise) sample = values(random);
  return noise;
}

/// Somebody types: each key is a short crack, and another one when it comes up.
inline Samples typing(double seconds) {
  std::mt19937 random(11);
  std::normal_distribution<float> values;
  Samples keys(size_t(framesOf(seconds)) * 2);
  for (int64_t at = framesOf(0.1); at + framesOf(0.2) < framesOf(seconds);
       at += framesOf(0.08) + int64_t(random() % uint32_t(framesOf(0.2)))) {
    for (const auto& [start, loudness] : {std::pair(at, 1.0f), {at + framesOf(0.07), 0.5f}}) {
      float dull = 0;
      for (int64_t i = 0; i < framesOf(0.03); ++i) {
        dull += 0.3f * (values(random) - dull);
        const auto fade = loudness * float(std::exp(-double(i) / double(framesOf(0.004))));
        keys[size_t(start + i) * 2] = keys[size_t(start + i) * 2 + 1] = fade * dull;
      }
    }
  }
  return keys;
}

}  // namespace engine::listening
