#pragma once

#include <filesystem>

#include "engine/media/file.h"
#include "engine/media/job.h"

namespace engine {

/// Writes the audio of any audio or video file as a WAV file in the working form: 48 kHz, two channels, 24
/// bits. Mono sounds on both sides, and so does the live side of a recording whose other channel is dead
/// (ChannelActivity). An offset that a recorder has added is taken out. The result is the same to the byte
/// with any number of threads. Throws EngineError, and leaves no file then.
void normaliseAudio(const std::filesystem::path& input, const std::filesystem::path& output, Job& job);
/// The same into an open file that needn't outlast this process: nobody waits for the disk.
void normaliseAudio(const std::filesystem::path& input, File& output, Job& job);

}  // namespace engine
