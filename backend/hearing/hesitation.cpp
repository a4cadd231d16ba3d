/*
 * Judges a span of sound by measuring it: how steady its pitch is, how much its sound varies and
 * how quiet it gets around its ends. Times come in milliseconds and are turned into sample
 * positions, with ends cut off at the end of the sound. isHesitation() asks for a steady pitch and
 * little variety, while staysOnOneSound() is content with some pitch and allows more variety.
 */
#include "backend/hearing/hesitation.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "backend/speech/cepstra.h"
#include "backend/voices/voice_print.h"

namespace {

constexpr qint64 kShortest = 160, kLongest = 1500, kLongestWord = 2500;  // ms
constexpr double kPitched = 0.5, kMostVariety = 95;                      // Of "um". A word has more.

// Where it may be music, too.
constexpr qint64 kShortestAlone = 250;  // ms
constexpr size_t kStep = 10 * kSpeechSamplesPerMs, kWindow = 3 * kStep;
// Periods of pitches from 400 Hz down to 70 Hz, in samples: 40 to 228 at 16 kHz.
constexpr size_t kShortestPeriod = kSpeechRate / 400, kLongestPeriod = kSpeechRate / 70;
constexpr double kVoiced = 0.6, kQuiet = 100;  // a correlation; an amplitude
constexpr double kSamePitch = 1;               // semitone
constexpr double kSteadyShare = 0.8, kLeastVaried = 65;

/// In semitones, of each step that has one.
std::vector<double> pitchesOf(SpeechView sound) {
  std::vector<double> pitches;
  // Each window is compared with one that starts up to kLongestPeriod later, and both must lie
  // within the sound.
  for (size_t at = 0; at + kWindow + kLongestPeriod <= sound.size(); at += kStep) {
    const qint16* here = &sound[at];
    const auto product = [here](size_t one, size_t other) {
      double sum = 0;
      for (size_t i = 0; i < kWindow; i++) sum += double(here[one + i]) * here[other + i];
      return sum;
    };
    const double power = product(0, 0);
    double best = 0;
    size_t period = 0;
    for (size_t lag = kShortestPeriod; lag <= kLongestPeriod; lag++) {
      // Dividing by both powers makes this independent of loudness. The 1 avoids a division by
      // zero in silence, where the likeness becomes 0.
      const double likeness = product(0, lag) / std::sqrt(power * product(lag, lag) + 1);
      // A multiple of the period fits as well as the period itself.
      if (likeness > best * 1.02) best = likeness, period = lag;
    }
    // The second condition asks for a root mean square amplitude above kQuiet. On the logarithmic
    // scale a semitone is the same distance for low and high voices.
    if (best > kVoiced && power > kWindow * kQuiet * kQuiet)
      pitches.push_back(12 * std::log2(double(kSpeechRate) / double(period)));
  }
  return pitches;
}

bool keepsItsPitch(SpeechView voice) {
  std::vector<double> pitches = pitchesOf(voice);
  // Counts all windows, so those without a pitch speak against a steady one. 300 ms at 16 kHz give
  // 26 steps, of which 21 must lie near the median. The subtraction is unsigned: the caller has to
  // make sure that the voice is long enough.
  const size_t steps = (voice.size() - kWindow - kLongestPeriod) / kStep + 1;
  if (pitches.empty()) return false;
  // A few wrong pitches, such as octave errors, hardly move the median.
  const auto middle = pitches.begin() + std::ssize(pitches) / 2;
  std::ranges::nth_element(pitches, middle);
  const auto steady = std::ranges::count_if(
      pitches, [usual = *middle](double pitch) { return std::abs(pitch - usual) < kSamePitch; });
  return double(steady) >= kSteadyShare * double(steps);
}

// Where a voice may break off, around its ends.
constexpr qint64 kAside = 80, kWithin = 40;  // ms

double levelOf(SpeechView sound, qint64 start, qint64 end) {
  const auto sampleAt = [&](qint64 ms) { return std::min(size_t(ms) * kSpeechSamplesPerMs, sound.size()); };
  return decibelsOf(sound.subspan(sampleAt(start), sampleAt(end) - sampleAt(start)));
}

/// What lies beyond the sound isn't known.
double quietest(SpeechView sound, qint64 start, qint64 end) {
  const qint64 last = std::min<qint64>(end, std::ssize(sound) / kSpeechSamplesPerMs) - kMsPerFrame;
  // This stays if no whole frame fits, and the break then comes out hugely negative, as no break
  // at all.
  double least = std::numeric_limits<double>::max();
  for (qint64 at = std::max<qint64>(start, 0); at <= last; at += kMsPerFrame)
    least = std::min(least, levelOf(sound, at, at + kMsPerFrame));
  return least;
}

}  // namespace

bool isHesitation(SpeechView sound, qint64 start, qint64 end) {
  if (end - start < kShortestAlone || end - start > kLongest) return false;
  const auto first = size_t(start * kSpeechSamplesPerMs),
             last = std::min(size_t(end * kSpeechSamplesPerMs), sound.size());
  // Keeps the unsigned subtractions here and in keepsItsPitch() from wrapping around, also when
  // the span starts behind the end of the sound.
  if (last < first + kWindow + kLongestPeriod) return false;
  return keepsItsPitch(sound.subspan(first, last - first)) &&
         printsOfWords(sound, {{QString(), start, end}}).front().variety() < kLeastVaried;
}

bool staysOnOneSound(SpeechView sound, qint64 start, qint64 end) {
  if (end - start < kShortest || end - start > kLongest) return false;
  const auto first = size_t(start * kSpeechSamplesPerMs),
             last = std::min(size_t(end * kSpeechSamplesPerMs), sound.size());
  const std::vector<bool> hasPitch = findPitch(sound.subspan(first, last - first));
  // Half of the frames need a pitch, but unlike in isHesitation() it may move.
  return double(std::ranges::count(hasPitch, true)) >= kPitched * double(hasPitch.size()) &&
         printsOfWords(sound, {{QString(), start, end}}).front().variety() <= kMostVariety;
}

bool isNobody(SpeechView sound, qint64 start, qint64 end) {
  if (end - start > kLongestWord) return true;
  const auto at = [&](qint64 ms) {
    return sound.begin() + std::min<ptrdiff_t>(ms * kSpeechSamplesPerMs, std::ssize(sound));
  };
  // Nine tenths of the samples must be exactly zero: of 1600, at least 1440. An empty span, such
  // as one behind the end of the sound, passes too.
  return std::count(at(start), at(end), 0) * 10 >= (at(end) - at(start)) * 9;
}

double breakBefore(SpeechView sound, qint64 start, qint64 end) {
  // For a start at 1000 ms it searches from 920 to 1040 ms. A voice at -20 dB with a frame of -35
  // dB there gives 15.
  return levelOf(sound, start, end) - quietest(sound, start - kAside, start + kWithin);
}

double breakBehind(SpeechView sound, qint64 start, qint64 end) {
  return levelOf(sound, start, end) - quietest(sound, end - kWithin, end + kAside);
}
