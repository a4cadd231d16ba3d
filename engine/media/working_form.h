// The form in which the engine keeps and edits all sound, and its times.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

inline constexpr uint32_t kWorkingRate = 48000;
inline constexpr uint32_t kWorkingChannels = 2;
inline constexpr uint32_t kWorkingFrameBytes = 6;
inline constexpr uint32_t kFramesPerMillisecond = kWorkingRate / 1000;

inline double secondsOf(uint64_t frames) { return double(frames) / kWorkingRate; }
inline uint64_t millisecondsOf(uint64_t frames) {
  return (frames + kFramesPerMillisecond / 2) / kFramesPerMillisecond;
}

/// The nearest frame. The first one for a time before the start, and for what is no number.
inline uint64_t frameAt(double seconds) {
  constexpr double kPastEverything = 1e9;
  return seconds > 0 ? uint64_t(std::llround(std::min(seconds, kPastEverything) * kWorkingRate)) : 0;
}

}  // namespace engine
