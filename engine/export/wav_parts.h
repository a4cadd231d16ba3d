#pragma once

#include <vector>

#include "engine/media/job.h"
#include "engine/media/parallel.h"
#include "engine/media/wav.h"

namespace engine {

/// Writes stereo sound into an empty file, on several threads. Each makes a reader of its own, and takes from
/// it one part after the other: `reader.read(from, frames)` gives samples that are valid until the next call,
/// within a part in order. The job advances by frames at the working rate.
template <class MakeReader>
void writeWavParts(const WavFormat& format, uint64_t frames, uint64_t partFrames,
                   const MakeReader& makeReader, File& file, Job& job, const char* cancelled) {
  constexpr uint64_t kTogether = 48000;
  constexpr uint64_t kWriteBackFrames = 120 * kTogether;
  const WavHeader header = makeWavHeader(format, frames);
  file.write(header.data(), header.size(), 0);
  inParallel(job.threads(), size_t((frames + partFrames - 1) / partFrames), [&] {
    return [&, reader = makeReader(),
            bytes = std::vector<uint8_t>(kTogether * format.frameBytes() + 4)](size_t part) mutable {
      const uint64_t end = std::min((part + 1) * partFrames, frames);
      for (uint64_t from = part * partFrames; from < end; from += kTogether) {
        job.throwIfCancelled(cancelled);
        const auto count = size_t(std::min(kTogether, end - from));
        packSamples(reader.read(int64_t(from), count), count * kWorkingChannels, format.bitsPerSample / 8u,
                    bytes.data());
        file.write(bytes.data(), count * format.frameBytes(), kWavHeaderBytes + from * format.frameBytes());
        job.advance(count * kWorkingRate / format.sampleRate);
      }
      if (end % kWriteBackFrames == 0) file.startWriteBack();
    };
  });
}

}  // namespace engine
