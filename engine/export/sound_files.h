#pragma once

#include "engine/export/audio_export.h"
#include "engine/export/export_sound.h"
#include "engine/export/wav_parts.h"
#include "engine/media/file.h"

namespace engine {

/// Throws where a WAV file can't be like that.
WavFormat wavFormatOf(const AudioExport& settings);

/// What players make of a file: the coding raises some peaks, and leaves out the highest sound.
struct CodedSound {
  /// By how many decibels the sound is to be held lower, so that they stay below the ceiling. Without a
  /// target for the loudness that is done already.
  double excessDb = 0;
  double lufs = 0;
};

/// Write the sound into an empty file, on several threads. They advance the job by the frames of the sound.
void writeWav(const ExportSound& sound, const AudioExport& settings, File& file, Job& job);
CodedSound writeMp3(const ExportSound& sound, const AudioExport& settings, File& file, Job& job);

}  // namespace engine
