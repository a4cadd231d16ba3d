#pragma once

#include <filesystem>

#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

/// How a room rings on, in each of some bands.
struct RoomBand {
  float seconds = 0;   ///< until it has fallen by 60 dB
  float strength = 0;  ///< the power of its late part, over that of the sound that caused it
};
using Room = std::vector<RoomBand>;
/// From at most 6 windows, spread over the sound.
Room measureRoom(const Sound& sound, Job& job);

/// The reverb that a level from 1 to 4 takes out of a window. Takes 80 MB while it works.
Samples reverbLayer(const Sound& sound, Range window, const Room& room, int level);

/// Writes a track without the reverb that a level from 1 to 4 takes out, as a WAV file in the working form:
/// of the same length, and not delayed. Throws EngineError, and leaves no file then.
void reduceReverb(const Sound& track, int level, const std::filesystem::path& output, Job& job);

}  // namespace engine::listening
