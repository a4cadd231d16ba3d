#pragma once

#include <filesystem>

#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

struct NoiseModel {
  /// Throws EngineError when the file is no such model.
  explicit NoiseModel(const std::filesystem::path& path);

  float overestimate = 0;
  float memory = 0;
  float deepestDb = 0;
};

/// The steady background in a window: hiss, hum, fans, traffic far away. Takes 80 MB while it works.
Samples noiseLayer(const Sound& sound, Range window, const NoiseModel& model);

/// In decibels of full scale.
struct NoiseLevels {
  float noiseDb = 0;  ///< of the steady background
  float soundDb = 0;  ///< of the loud moments: the voice
};
/// From at most 6 windows, spread over the sound.
NoiseLevels measureNoise(const Sound& sound, Job& job);

}  // namespace engine::listening
