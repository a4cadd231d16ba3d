#pragma once

#include <QByteArray>
#include <optional>

#include "bridge/records/project_records.h"
#include "engine/listening/music.h"
#include "engine/listening/noise.h"

namespace engine {

/// What was heard in a recording.
struct Detected {
  QString version;  ///< of what heard it: another model may hear something else
  std::vector<listening::Finding> music;
  /// Where music plays without a voice, for long enough to be heard by itself.
  std::vector<listening::Range> musicAlone;
  listening::NoiseLevels noise;
};

/// Tells a model that found something from every other.
QString digestOf(const std::filesystem::path& model);

/// For a recording that nobody has opened yet. The job advances by the frames heard; a cancelled one throws
/// CancelledError.
PrecomputedMusic findMusicEarly(const listening::Sound& recording, const std::filesystem::path& model,
                                Job& job);
/// Listens to a whole recording. Music that the same model has found before isn't looked for again. Throws
/// EngineError, and CancelledError.
Detected detect(const listening::Sound& recording, std::span<const listening::Range> text,
                const std::filesystem::path& model, const std::optional<PrecomputedMusic>& known, Job& job);

/// The detector-state file. None for one that is damaged, of another model or of another sound.
QByteArray encodeDetected(const Detected& detected, uint64_t frames);
std::optional<Detected> decodeDetected(const QByteArray& file, const QString& version, uint64_t frames);

}  // namespace engine
