#pragma once

#include <memory>

#include "engine/media/wav.h"

namespace engine {

/// A stretch of a sound in which nothing but the room is heard.
struct Room {
  uint64_t start = 0;
  uint64_t frames = 0;  ///< 0: there is none
};

/// The longest one in a pause, without the breaths and clicks in it; for a short pause also beside it.
Room roomOf(const std::shared_ptr<const WavReader>& sound, uint64_t pauseStart, uint64_t pauseEnd);

}  // namespace engine
