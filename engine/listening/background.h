#pragma once

#include "engine/listening/sound.h"
#include "engine/listening/voice_model.h"

namespace engine::listening {

/// What is no voice in a window: noise, be it steady or not, and music. The words that are known of the sound
/// tell it where somebody speaks; there may be none. Takes 150 MB while it works.
Samples backgroundLayer(const Sound& sound, Range window, std::span<const SpokenWords> text,
                        const VoiceModel& model);

}  // namespace engine::listening
