#include "engine/project/sound_file.h"

#include "engine/media/engine_error.h"
#include "engine/media/normalise.h"

namespace engine {

static std::shared_ptr<const WavReader> openWorkingFile(const std::filesystem::path& path) {
  try {
    auto sound = std::make_shared<const WavReader>(path);
    return sound->isWorkingForm() ? sound : nullptr;
  } catch (const EngineError&) {
    return nullptr;
  }
}

std::shared_ptr<const WavReader> openSound(const std::filesystem::path& path) {
  if (!std::filesystem::exists(path)) throw EngineError("The audio file was not found");
  if (auto sound = openWorkingFile(path)) return sound;
  File copy = File::nameless(std::filesystem::temp_directory_path());
  Job job;
  normaliseAudio(path, copy, job);
  return std::make_shared<const WavReader>(std::move(copy));
}

void writeSound(const WavReader& sound, const std::filesystem::path& path) {
  constexpr uint64_t kChunk = 1 << 16;
  PendingFile pending(path);
  const WavHeader header = makeWavHeader({}, sound.frames());
  pending.file().write(header.data(), header.size(), 0);
  std::vector<char> bytes(kChunk * kWorkingFrameBytes);
  for (uint64_t at = 0; at < sound.frames(); at += kChunk) {
    const uint64_t frames = std::min(kChunk, sound.frames() - at);
    sound.read(bytes.data(), at, frames);
    pending.file().write(bytes.data(), frames * kWorkingFrameBytes,
                         kWavHeaderBytes + at * kWorkingFrameBytes);
  }
  pending.commit();
}

}  // namespace engine
