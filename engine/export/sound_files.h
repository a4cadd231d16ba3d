#pragma once

#include "engine/export/audio_export.h"
#include "engine/export/export_sound.h"
#include "engine/media/file.h"

namespace engine {

/// Write the sound into an empty file, on several threads. They advance the job by the frames of the sound.
void writeWav(const ExportSound& sound, const AudioExport& settings, File& file, Job& job);
/// Answers by how many decibels the sound is to be held lower, so that players stay below the ceiling with
/// it: the coding raises some peaks. Without a target for the loudness it has done so itself.
double writeMp3(const ExportSound& sound, const AudioExport& settings, File& file, Job& job);

}  // namespace engine
