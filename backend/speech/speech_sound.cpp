#include "backend/speech/speech_sound.h"

#include <cstdlib>
#include <cstring>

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
