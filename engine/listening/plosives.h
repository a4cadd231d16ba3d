#pragma once

#include "engine/listening/sound.h"

namespace engine::listening {

/// The thumps of air on the microphone in a window; exactly 0 elsewhere. Kick drums are heard as thumps too:
/// ask for no detected music.
Samples plosiveLayer(const Sound& sound, Range window);

}  // namespace engine::listening
