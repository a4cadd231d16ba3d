#include <atomic>

#include "engine/export/sound_files.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint64_t kPart = 48000;
constexpr uint64_t kPartsPerWriteBack = 120;

}  // namespace

void writeWav(const ExportSound& sound, const AudioExport& settings, File& file, Job& job) {
  const WavFormat format = {settings.sampleRate, kWorkingChannels, settings.bitsPerSample};
  if (format.bitsPerSample != 16 && format.bitsPerSample != 24)
    throw EngineError("A WAV file has 16 or 24 bits for each sample");
  if (format.sampleRate < 8000 || format.sampleRate > 192000)
    throw EngineError("A WAV file can't have this sample rate");
  const uint64_t frames = sound.framesAt(format.sampleRate);
  const WavHeader header = makeWavHeader(format, frames);
  file.write(header.data(), header.size(), 0);
  inParallel(job.threads(), size_t((frames + kPart - 1) / kPart), [&] {
    return [&, reader = ExportReader(sound, format.sampleRate),
            bytes = std::vector<uint8_t>(kPart * format.frameBytes() + 4)](size_t part) mutable {
      job.throwIfCancelled(kExportCancelled);
      const uint64_t from = part * kPart;
      const auto count = size_t(std::min(kPart, frames - from));
      packSamples(reader.read(int64_t(from), count), count * kWorkingChannels, format.bitsPerSample / 8u,
                  bytes.data());
      file.write(bytes.data(), count * format.frameBytes(), kWavHeaderBytes + from * format.frameBytes());
      if (part % kPartsPerWriteBack == kPartsPerWriteBack - 1) file.startWriteBack();
      job.advance(count * kWorkingRate / format.sampleRate);
    };
  });
}

}  // namespace engine
