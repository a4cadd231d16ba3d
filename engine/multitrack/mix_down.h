#pragma once

#include <filesystem>

#include "engine/media/job.h"
#include "engine/multitrack/mix_sound.h"

namespace vst_host {
class EffectModule;
}

namespace engine {

/// Writes a mix of that many frames through the compressor, as a WAV file in the working form. The job
/// advances by frames. Throws EngineError, and leaves no file then.
void mixDown(const MixSound& sound, uint64_t frames,
             const std::shared_ptr<vst_host::EffectModule>& compressor, const std::filesystem::path& output,
             Job& job);

}  // namespace engine
