#include <atomic>
#include <cmath>
#include <cstring>

#include "engine/export/sound_files.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint64_t kPart = 48000;
constexpr uint64_t kPartsPerWriteBack = 120;

/// Whole numbers of `bytes` bytes each, the lowest byte first.
void pack(const float* samples, size_t count, uint32_t bytes, uint8_t* target) {
  const auto most = float((1 << (8 * bytes - 1)) - 1);
  for (size_t i = 0; i < count; ++i) {
    const float value = std::clamp(samples[i] * (most + 1), -most - 1, most);
    const auto sample = int32_t(value + (value < 0 ? -0.5f : 0.5f));
    std::memcpy(target + i * bytes, &sample, 4);  // The next one overwrites what is too much.
  }
}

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
      pack(reader.read(int64_t(from), count), count * kWorkingChannels, format.bitsPerSample / 8u,
           bytes.data());
      file.write(bytes.data(), count * format.frameBytes(), kWavHeaderBytes + from * format.frameBytes());
      if (part % kPartsPerWriteBack == kPartsPerWriteBack - 1) file.startWriteBack();
      job.advance(count * kWorkingRate / format.sampleRate);
    };
  });
}

}  // namespace engine
