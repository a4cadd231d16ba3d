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

inline constexpr float kFaintNoiseDb = 50;  ///< so far below the sound

/// In decibels of full scale.
struct NoiseLevels {
  float noiseDb = 0;  ///< of the steady background
  float soundDb = 0;  ///< of the loud moments: the voice

  /// Nobody hears what is faint beside the sound, nor what no device plays.
  bool isHeard() const { return soundDb - noiseDb < kFaintNoiseDb && noiseDb > -100; }
};
/// From at most 6 windows, spread over the sound.
NoiseLevels measureNoise(const Sound& sound, Job& job);

}  // namespace engine::listening
