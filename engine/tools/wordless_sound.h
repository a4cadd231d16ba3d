#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/edit/editor.h"

namespace engine {

/// Tells pauses from silences that are none: no word stands there, but somebody speaks, laughs or claps.
/// Reads the sound once, a moment here and there. One thread at a time.
class WordlessSound {
 public:
  explicit WordlessSound(Snapshot edit) : edit_(std::move(edit)) {}

  /// What is heard in a silence about as loudly as the words, if that is for a quarter of a second or more.
  std::vector<Editor::Audible> heardIn(uint32_t silence);
  bool isIn(uint32_t silence) { return !heardIn(silence).empty(); }

 private:
  /// In decibels, one for each step.
  std::vector<float> momentsOf(const Unit& unit);
  float thresholdAt(uint32_t silence);
  /// From where on a moment of a sound is as loud as a speaker's words. Infinite when their pauses are, too.
  float thresholdOf(uint32_t sound, uint16_t speaker);

  class Measured;

  Snapshot edit_;
  std::map<std::pair<uint32_t, uint16_t>, float> thresholds_;  ///< by the number of the sound and the speaker
  std::map<uint32_t, std::shared_ptr<Measured>> measured_;     ///< by the number of the sound
};

}  // namespace engine
