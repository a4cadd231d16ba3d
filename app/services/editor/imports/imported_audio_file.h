#pragma once

#include <QString>
#include <optional>

/// How far a file is that is brought into an open recording.
enum class ImportStage {
  Converting,  ///< Into the form that the engine works in.
  Staging,     ///< Into the project, where it waits for its place.
};

/// Sound from a file that waits in the engine, as a unit, to be placed in the transcript.
struct ImportedAudioFile {
  QString name;  ///< Of the file, without its extension.
  quint64 unitId = 0;
  std::optional<double> durationSeconds;
  bool operator==(const ImportedAudioFile&) const = default;
};
