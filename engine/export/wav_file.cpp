/*
 * Writes the sound of an export as a WAV file; settings outside the accepted bits and rates throw
 * before any byte is written.
 */
#include "bridge/wire/engine_failures.h"
#include "engine/export/sound_files.h"

namespace engine {

WavFormat wavFormatOf(const AudioExport& settings) {
  const WavFormat format = {settings.sampleRate, kWorkingChannels, settings.bitsPerSample};
  if (format.bitsPerSample != 16 && format.bitsPerSample != 24)
    throw EngineError("A WAV file has 16 or 24 bits for each sample");
  if (format.sampleRate < 8000 || format.sampleRate > 192000)
    throw EngineError("A WAV file can't have this sample rate");
  return format;
}

void writeWav(const ExportSound& sound, const AudioExport& settings, File& file, Job& job) {
  const WavFormat format = wavFormatOf(settings);
  // Each thread calls the lambda for its own reader; length and positions count frames at the
  // file's rate.
  writeWavParts(
      format, sound.framesAt(format.sampleRate), 48000,
      [&] { return ExportReader(sound, format.sampleRate); }, file, job, kExportCancelled);
}

}  // namespace engine
