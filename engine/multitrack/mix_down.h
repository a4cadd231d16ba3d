#pragma once

#include <filesystem>

#include "engine/effects/effect_rack.h"
#include "engine/media/job.h"
#include "engine/multitrack/mix_sound.h"

namespace engine {

/// Writes a mix as it is heard to a WAV file in the working form, which also tells at which of several
/// microphones somebody speaks: who hears the speech knows the speakers then. The job advances by frames.
/// Throws EngineError, and leaves no file then.
void mixDown(const MixSound& sound, const std::shared_ptr<const EffectModules>& effects,
             const std::filesystem::path& output, Job& job);

}  // namespace engine
