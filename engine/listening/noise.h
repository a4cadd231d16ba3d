#pragma once

#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

/// The steady background of a range: hiss, hum, fans. `found`: noise that was taken out before, of which some
/// may be left.
Samples steadyNoise(const Sound& sound, Range range, const Sound* found = nullptr);

/// The power of the steady background around a place, from the lowest pitch to the highest.
std::vector<float> backgroundAt(const Sound& sound, int64_t place);
/// What a sound lacks of such a background, to be laid in there.
Samples missingNoise(const Sound& sound, const std::vector<float>& background);

/// In decibels of full scale.
struct NoiseLevels {
  float noiseDb = 0;  ///< where no voice hides it
  float soundDb = 0;  ///< of the loud moments: the voice

  /// Nobody hears what is faint beside the sound, nor what no device plays.
  bool isHeard() const { return soundDb - noiseDb < 50 && noiseDb > -100; }
};

/// Tells whether there is noise, by stretches of a sound and what was found in them.
class NoiseMeter {
 public:
  void add(const Samples& sound, const Samples& noise);
  NoiseLevels levels() const;

 private:
  std::vector<float> sounds_, noises_;  ///< moment by moment
};
/// Of the steady noise, from at most 6 stretches that are spread over the sound.
NoiseLevels measureNoise(const Sound& sound, Job& job);

}  // namespace engine::listening
