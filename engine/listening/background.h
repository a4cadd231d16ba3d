#pragma once

#include "engine/listening/sound.h"
#include "engine/listening/voice_model.h"

namespace engine::listening {

/// What tells where somebody speaks, besides the sound. There may be nothing.
struct KnownSound {
  std::vector<Range> text;   ///< its words; those that no pause parts are one
  std::vector<Range> music;  ///< alone, or under speech
};

/// What is no voice in a window: noise, be it steady or not, and music. Takes 150 MB while it works.
Samples backgroundLayer(const Sound& sound, Range window, const KnownSound& known, const VoiceModel& model);

}  // namespace engine::listening
