#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/media/working_form.h"

namespace engine {

/// Where the sound jumps it fades out and in for so long; where only the gain changes it glides.
inline constexpr int64_t kFadeFrames = 5 * kFramesPerMillisecond;

/// Some frames of a longer sound.
struct SoundPart {
  int64_t from = 0;
  int64_t to = 0;
  float* samples = nullptr;

  float* at(int64_t frame) const { return samples + (frame - from) * int64_t(kWorkingChannels); }
  /// What it has of the frames from `first` up to `last`.
  SoundPart between(int64_t first, int64_t last) const {
    first = std::clamp(first, from, to);
    return {first, std::clamp(last, first, to), at(first)};
  }
};

/// What the part has of a fade that begins, or ends, at a frame of the sound.
void fadeIn(const SoundPart& part, int64_t start, int64_t frames = kFadeFrames);
void fadeOut(const SoundPart& part, int64_t end, int64_t frames = kFadeFrames);

}  // namespace engine
