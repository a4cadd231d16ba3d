#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "engine/project/project.h"

namespace engine {

/// What a freshly opened project is listened to with.
struct DetectorStart {
  std::filesystem::path model;            ///< empty: nobody listens
  std::optional<QString> recordingId;     ///< told with the result
  std::optional<PrecomputedMusic> music;  ///< found before the project was opened
  std::optional<std::filesystem::path> stateFile = {};
};

/// Listens to the recording beside its edits, unless the state file tells what there is to hear. Edits go on
/// when that fails.
void startDetectors(const std::shared_ptr<Project>& project, const DetectorStart& start);

}  // namespace engine
