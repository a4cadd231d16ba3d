#pragma once

#include <filesystem>
#include <optional>

#include "engine/edit/editor.h"
#include "engine/export/effected_sound.h"
#include "engine/media/job.h"

namespace engine {

/// What a user chooses for a sound file.
struct AudioExport {
  enum class Format { Wav, Mp3 };

  Format format = Format::Wav;
  uint32_t sampleRate = 48000;
  uint16_t bitsPerSample = 24;  ///< WAV
  uint32_t kilobits = 192;      ///< MP3: each second
  std::optional<double> targetLufs;
  double ceilingDb = -1;  ///< no peak gets higher while the loudness is brought to its target
  /// On the timeline, in frames; none: everything.
  std::optional<std::pair<uint64_t, uint64_t>> range;
};

struct ExportedAudio {
  uint64_t frames = 0;  ///< at the working rate
  double sourceLufs = 0;
  double gainDb = 0;
  double resultLufs = 0;
};

/// Writes what an edit sounds like to a file, on several threads. The loudness is that of EBU R 128 and comes
/// out within 0.1 LU. Throws EngineError; then `path` is as it was before.
ExportedAudio exportAudio(const Snapshot& edit, const AudioExport& settings,
                          const std::filesystem::path& path, Job& job, const ExportEffects& effects = {});

}  // namespace engine
