#pragma once

#include <filesystem>
#include <memory>

#include "engine/media/wav.h"

namespace engine {

/// Opens a sound for the edit. One that isn't in the working form yet is converted first, into a file that
/// disappears with the last reader.
std::shared_ptr<const WavReader> openSound(const std::filesystem::path& path);

/// Writes a sound in the working form that has no file of its own.
void writeSound(const WavReader& sound, const std::filesystem::path& path);

}  // namespace engine
