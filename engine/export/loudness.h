#pragma once

#include "engine/export/export_sound.h"
#include "engine/media/job.h"

namespace engine {

/// The loudness of the whole sound by EBU R 128, in LUFS, measured on several threads. Minus infinity for
/// silence. `every` leaves out all but each so many of the stretches that threads take in turn.
/// On its way the job advances by what the measurement is `worth`. At a lower `rate` the highest sound is
/// lost.
double measureLoudness(const ExportSound& sound, Job& job, size_t every = 1, uint64_t worth = 0,
                       uint32_t rate = kWorkingRate);
size_t loudnessStretches(const ExportSound& sound);

struct Loudness {
  double lufs = 0;
  double truePeakDb = 0;  ///< the highest value, also between the samples
};
/// Measures the loudness and the true peak, which takes three times as long as the loudness alone.
Loudness measureLoudnessAndPeak(const ExportSound& sound, Job& job);

}  // namespace engine
