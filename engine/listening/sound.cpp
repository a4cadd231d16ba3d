#include "engine/listening/sound.h"

#include "engine/media/engine_error.h"

namespace engine::listening {

RecordedSound::RecordedSound(std::shared_ptr<const WavReader> wav) : wav_(std::move(wav)) {
  if (!wav_->isWorkingForm()) throw EngineError("The sound is not in the working form");
}

Samples RecordedSound::read(Range range) const {
  Samples samples(size_t(range.frames()) * kWorkingChannels);
  const int64_t first = std::max<int64_t>(range.start, 0), last = std::min(range.end, frames());
  if (first < last)
    wav_->readSamples(&samples[size_t(first - range.start) * kWorkingChannels], uint64_t(first),
                      size_t(last - first));
  return samples;
}

}  // namespace engine::listening
