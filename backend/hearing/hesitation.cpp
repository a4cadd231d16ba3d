#include "backend/hearing/hesitation.h"

#include <algorithm>
#include <numeric>

#include "backend/voices/voice_print.h"

namespace {

constexpr qint64 kShortest = 160, kLongest = 1500, kLongestWord = 2500;  // ms
constexpr double kPitched = 0.5, kMostVariety = 95;                      // Of "um". A word has more.

/// Of a sample, on average.
double powerOf(SpeechView sound) {
  return std::transform_reduce(sound.begin(), sound.end(), 1.0, std::plus(),
                               [](qint16 sample) { return double(sample) * sample; }) /
         double(std::max<size_t>(sound.size(), 1));
}

}  // namespace

bool isHesitation(SpeechView sound, qint64 start, qint64 end) {
  if (end - start < kShortest || end - start > kLongest) return false;
  const auto first = size_t(start * kSpeechSamplesPerMs),
             last = std::min(size_t(end * kSpeechSamplesPerMs), sound.size());
  const std::vector<bool> hasPitch = findPitch(sound.subspan(first, last - first));
  return double(std::ranges::count(hasPitch, true)) >= kPitched * double(hasPitch.size()) &&
         printsOfWords(sound, {{QString(), start, end}}).front().variety() <= kMostVariety;
}

bool isNobody(SpeechView sound, qint64 start, qint64 end) {
  if (end - start > kLongestWord) return true;
  const auto at = [&](qint64 ms) {
    return sound.begin() + std::min<ptrdiff_t>(ms * kSpeechSamplesPerMs, std::ssize(sound));
  };
  return std::count(at(start), at(end), 0) * 10 >= (at(end) - at(start)) * 9;
}

bool goesOn(SpeechView sound, qint64 start, qint64 end) {
  constexpr qint64 before = 80, behind = 40, frame = 10;  // ms
  constexpr double breakPower = 0.1;                      // Of the voice's.
  const auto powerAt = [&](qint64 ms, qint64 length) {
    const size_t first = std::min(size_t(std::max<qint64>(ms, 0)) * kSpeechSamplesPerMs, sound.size());
    return powerOf(
        sound.subspan(first, std::min(size_t(length) * kSpeechSamplesPerMs, sound.size() - first)));
  };
  const double voice = powerAt(start, end - start);
  for (qint64 at = start - before; at < start + behind; at += frame)
    if (powerAt(at, frame) < breakPower * voice) return false;
  return true;
}
