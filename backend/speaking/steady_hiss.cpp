/*
 * Evens out the hiss of a sound that was joined from runs of a recording. steadyHiss compares the
 * hiss around each run, as hissAround finds it in the recording, with the wanted one, and makes of
 * it a change for each frame of the joined sound. Measuring and changing both concern only what
 * the low-pass filter at 4500 Hz leaves out, so the deeper part of the voice stays as it is.
 */
#include "backend/speaking/steady_hiss.h"

#include <algorithm>
#include <cmath>

#include "backend/speaking/full_sound.h"

namespace {

constexpr ptrdiff_t kFrame = 3 * kFullSamplesPerMs;
constexpr double kNear = 1000, kStep = 25;  // ms
constexpr float kVoice = 5;                 // What is louder by so many decibels is a voice's.
constexpr float kMostChange = 12;           // dB
constexpr float kOverlapped = 1.2f;         // So much softer is a hiss out of steps that overlap.

const LowPass& voice() {
  static const LowPass filter(4500. / 48000);
  return filter;
}

/// In decibels.
template <class Sample>
float levelAt(std::span<const Sample> sound, ptrdiff_t from) {
  // Starts above 0, so that pure silence gives -10 dB and not the logarithm of 0.
  float power = 0.1f;
  for (ptrdiff_t i = from; i < from + kFrame; i++) {
    const float high = float(sound[size_t(i)]) - voice().at(sound, i);
    power += high * high / float(kFrame);
  }
  return 10 * std::log10(power);
}

}  // namespace

float hissAround(SpeechView full, double ms) {
  std::vector<float> levels;
  for (double at = std::max(0.0, ms - kNear); at < ms + kNear; at += kStep)
    if (const auto from = ptrdiff_t(at * kFullSamplesPerMs); from + kFrame <= std::ssize(full))
      levels.push_back(levelAt(full, from));
  if (levels.empty()) return 0;
  // Two seconds give up to 80 levels, of which the one at index 16 is taken: low enough for a
  // pause, but not a single odd frame.
  const auto quiet = levels.begin() + std::ssize(levels) / 5;
  std::ranges::nth_element(levels, quiet);
  return *quiet;
}

void steadyHiss(std::vector<float>& sound, const std::vector<Run>& runs, SpeechView full, float hiss) {
  const std::span<const float> whole(sound);
  std::vector<float> levels, changes;
  for (ptrdiff_t from = 0; from + kFrame <= std::ssize(sound); from += kFrame)
    levels.push_back(levelAt(whole, from));
  for (const Run& run : runs) {
    const float there =
        hissAround(full, (run.times.front().second + run.times.back().second) / 2) + run.gain - kOverlapped;
    // A run gets the frames that start before its end, and the last run all that remain, so each
    // level has its change.
    while (changes.size() < levels.size() &&
           (&run == &runs.back() ||
            double(changes.size() * kFrame) < run.times.back().first * kFullSamplesPerMs)) {
      // A single frame tells too little.
      const size_t i = changes.size(), first = i - std::min<size_t>(i, 2),
                   end = std::min(i + 3, levels.size());
      float level = 0;
      for (size_t j = first; j < end; j++) level += levels[j] / float(end - first);
      // Up to 5 dB above the run's hiss a frame gets the whole change, from 10 dB on none. With 20
      // there and 26 wanted, a level of 27.5 gets half of it, 3 dB.
      changes.push_back(std::clamp(hiss - there, -kMostChange, kMostChange) *
                        std::clamp(2 - (level - there) / kVoice, 0.f, 1.f));
    }
  }
  // Without any changes, size() - 1 would wrap around below.
  if (changes.empty()) return;
  // A copy, because the filter needs each sample's neighbours unchanged.
  std::vector<float> steady(sound);
  for (ptrdiff_t i = 0; i < std::ssize(sound); i++) {
    // A change belongs to the middle of its frame, hence the half; between two middles it glides,
    // so no step is heard.
    const float at = std::clamp(float(i) / float(kFrame) - 0.5f, 0.f, float(changes.size() - 1));
    const size_t before = size_t(at), after = std::min(before + 1, changes.size() - 1);
    const float change = std::lerp(changes[before], changes[after], at - float(before));
    if (change != 0)
      steady[size_t(i)] += (std::pow(10.f, change / 20) - 1) * (sound[size_t(i)] - voice().at(whole, i));
  }
  sound = std::move(steady);
}
