/*
 * Finds the longest quiet run in a pause. The sound around the middle of the pause is cut into
 * steps of 20 milliseconds, and a step counts as quiet when its power stays within four times that
 * of a step near the quiet end.
 */
#include "engine/edit/sound/room.h"

#include <algorithm>
#include <vector>

namespace engine {

namespace {

constexpr uint64_t kStep = 20 * kFramesPerMillisecond;
constexpr size_t kFewestSteps = 5;    ///< what is repeated sooner hums
constexpr float kMostAboveQuiet = 4;  ///< in power

Room findRoom(const WavReader& sound, uint64_t start, uint64_t end) {
  const uint64_t middle = (start + end) / 2;
  // The window is 1 to 4 seconds long: a pause of 0.2 seconds is widened to half a second on each
  // side of its middle, one of 10 seconds is cut to its middle 4.
  const uint64_t half = std::clamp<uint64_t>(end - start, kWorkingRate, 4 * kWorkingRate) / 2;
  // Near the start of the sound this stops at 0 instead of wrapping around.
  start = middle - std::min(middle, half);
  end = std::min(middle + half, sound.frames());
  const size_t steps = end > start ? (end - start) / kStep : 0;
  if (steps < kFewestSteps) return {};

  std::vector<float> samples(steps * kStep * kWorkingChannels), powers(steps);
  sound.readSamples(samples.data(), start, steps * kStep);
  for (size_t i = 0; i < samples.size(); ++i)
    powers[i / (kStep * kWorkingChannels)] += samples[i] * samples[i];
  std::vector<float> sorted = powers;
  std::ranges::sort(sorted);
  // Of 50 steps this takes the sixth quietest, so a few unusually silent ones don't set the limit
  // for all. Below ten steps it is the quietest.
  const float loudest = kMostAboveQuiet * sorted[steps / 10];

  size_t longest = 0, last = 0;
  for (size_t i = 0, length = 0; i < steps; ++i) {
    length = powers[i] <= loudest ? length + 1 : 0;
    // last is the step after the run: with longest 7 and last 12 it begins at step 5. Of equally
    // long runs the first wins.
    if (length > longest) longest = length, last = i + 1;
  }
  if (longest < kFewestSteps) return {};
  return {start + (last - longest) * kStep, longest * kStep};
}

}  // namespace

Room roomOf(const std::shared_ptr<const WavReader>& sound, uint64_t pauseStart, uint64_t pauseEnd) {
  struct Known {
    // Held weakly, so that what is remembered doesn't keep a sound alive that nobody else uses.
    std::weak_ptr<const WavReader> sound;
    uint64_t start = 0;
    uint64_t end = 0;
    Room room;
  };
  thread_local Known known;  // Each block of a pause asks for it.
  if (known.sound.lock() != sound || known.start != pauseStart || known.end != pauseEnd)
    known = {sound, pauseStart, pauseEnd, findRoom(*sound, pauseStart, pauseEnd)};
  return known.room;
}

}  // namespace engine
