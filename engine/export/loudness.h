#pragma once

#include "engine/export/export_sound.h"
#include "engine/media/job.h"

namespace engine {

/// The loudness of the whole sound by EBU R 128, in LUFS, measured on several threads. Minus infinity for
/// silence.
double measureLoudness(const ExportSound& sound, Job& job);

struct Loudness {
  double lufs = 0;
  double truePeakDb = 0;  ///< the highest value, also between the samples
};
/// The same with the peak, which takes three times as long.
Loudness measureLoudnessAndPeak(const ExportSound& sound, Job& job);

}  // namespace engine
