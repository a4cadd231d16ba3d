#include "backend/speech/speech_sound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numeric>

#include "backend/speech/cepstra.h"

SpeechSamples samplesOf(const QByteArray& bytes) {
  SpeechSamples samples(size_t(bytes.size()) / 2);
  if (!samples.empty()) std::memcpy(samples.data(), bytes.constData(), samples.size() * 2);
  return samples;
}

size_t endOfStretch(SpeechView sound, StretchLength length) {
  constexpr size_t quiet = kSpeechRate / 5;
  const size_t shortest = size_t(length.shortest) * kSpeechRate,
               longest = size_t(length.longest) * kSpeechRate;
  if (sound.size() < longest) return sound.size();
  qint64 sum = 0, lowest = 0;
  size_t best = shortest;
  for (size_t i = shortest; i < longest; i++) {
    sum += std::abs(int(sound[i]));
    if (i < shortest + quiet) {
      lowest = sum;
      continue;
    }
    sum -= std::abs(int(sound[i - quiet]));
    if (sum >= lowest) continue;
    lowest = sum;
    best = i - quiet / 2;
  }
  return best;
}

double decibelsOf(SpeechView sound) {
  double sum = 0;
  for (const qint16 sample : sound) sum += double(sample) * sample;
  return 10 * std::log10(1 + sum / double(std::max<size_t>(sound.size(), 1)));
}

std::vector<bool> findPitch(SpeechView sound) {
  constexpr double likeness = 0.6;
  constexpr size_t coarse = 4, rate = kSpeechRate / coarse, width = rate * 3 / 100, shortest = rate / 400,
                   longest = rate / 70, frame = rate * kMsPerFrame / 1000;
  std::vector<float> samples(sound.size() / coarse + width + longest);
  for (size_t i = 0; i < sound.size(); i++)
    samples[(width - frame + longest) / 2 + i / coarse] += float(sound[i]) / coarse;
  std::vector<double> powers(samples.size() + 1);
  for (size_t i = 0; i < samples.size(); i++) powers[i + 1] = powers[i] + double(samples[i]) * samples[i];
  std::vector<bool> hasPitch;
  for (size_t here = 0; here + width + longest <= samples.size(); here += frame) {
    const auto isLike = [&](size_t period) {
      const size_t one = here + (longest - period) / 2, other = one + period;
      std::array<double, 4> sums = {};  // At once.
      for (size_t at = 0; at < width; at += sums.size())
        for (size_t i = 0; i < sums.size(); i++) sums[i] += samples[one + at + i] * samples[other + at + i];
      const auto power = [&](size_t from) { return powers[from + width] - powers[from] + width; };
      return std::accumulate(sums.begin(), sums.end(), 0.) > likeness * std::sqrt(power(one) * power(other));
    };
    size_t period = shortest;
    while (period <= longest && !isLike(period)) period++;
    hasPitch.push_back(period <= longest);
  }
  return hasPitch;
}
