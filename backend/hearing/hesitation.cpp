#include "backend/hearing/hesitation.h"

#include <algorithm>

#include "backend/voices/voice_print.h"

namespace {

constexpr qint64 kShortest = 160, kLongest = 1500, kLongestWord = 2500;  // ms
constexpr double kPitched = 0.5, kMostVariety = 95;                      // Of "um". A word has more.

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
