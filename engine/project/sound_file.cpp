#include "engine/project/sound_file.h"

#include <QScopeGuard>
#include <QUuid>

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
  const auto copy =
      std::filesystem::temp_directory_path() /
      (QUuid::createUuid().toString(QUuid::WithoutBraces) + QStringLiteral(".wav")).toStdString();
  Job job;
  normaliseAudio(path, copy, job);
  // The open file needs no name, and without one not even a crash leaves it behind.
  const auto nameless = qScopeGuard([&] {
    std::error_code ignored;
    std::filesystem::remove(copy, ignored);
  });
  return std::make_shared<const WavReader>(copy);
}

}  // namespace engine
