#include "engine/listening/moments.h"

#include "engine/listening/measures.h"

namespace engine::listening {

std::vector<float> momentsOf(const WavReader& sound, uint32_t from, uint32_t to, uint32_t step) {
  std::vector<float> moments, samples(size_t(kMoment) * kWorkingChannels);
  for (uint32_t at = from; at + kMoment <= to; at += step) {
    sound.readSamples(samples.data(), at, kMoment);
    for (float& sample : samples) sample *= sample;
    moments.push_back(decibelsOf(mean(samples)));
  }
  return moments;
}

float voiceThreshold(float word, float pause) {
  constexpr float kBelowWords = 15;  // So quiet speech still counts.
  constexpr float kTellable = 12;
  return word - pause >= kTellable ? std::max(word - kBelowWords, (word + pause) / 2) : HUGE_VALF;
}

}  // namespace engine::listening
