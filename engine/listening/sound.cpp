#include "engine/listening/sound.h"

#include "engine/media/engine_error.h"

namespace engine::listening {

namespace {

/// Null while nobody keeps any.
thread_local std::unique_ptr<std::vector<Samples>> kept;

}  // namespace

KeptMemory::KeptMemory() : isFirst_(!kept) {
  if (isFirst_) kept = std::make_unique<std::vector<Samples>>();
}

KeptMemory::~KeptMemory() {
  if (isFirst_) kept.reset();
}

Samples KeptMemory::take(size_t count) {
  if (!kept) return Samples(count);
  // The smallest that has room: windows ask for the same sizes again and again.
  auto best = kept->end();
  for (auto values = kept->begin(); values != kept->end(); ++values) {
    if (values->capacity() >= count && (best == kept->end() || values->capacity() < best->capacity()))
      best = values;
  }
  if (best == kept->end()) return Samples(count);
  Samples values = std::move(*best);
  kept->erase(best);
  values.assign(count, 0);
  return values;
}

void KeptMemory::giveBack(Samples&& values) {
  constexpr size_t kWorthKeeping = 1 << 18;
  if (kept && values.capacity() >= kWorthKeeping) kept->push_back(std::move(values));
}

RecordedSound::RecordedSound(std::shared_ptr<const WavReader> wav) : wav_(std::move(wav)) {
  if (!wav_->isWorkingForm()) throw EngineError("The sound is not in the working form");
}

Samples RecordedSound::read(Range range) const {
  Samples samples = KeptMemory::take(size_t(range.frames()) * kWorkingChannels);
  const int64_t first = std::max<int64_t>(range.start, 0), last = std::min(range.end, frames());
  if (first < last)
    wav_->readSamples(&samples[size_t(first - range.start) * kWorkingChannels], uint64_t(first),
                      size_t(last - first));
  return samples;
}

}  // namespace engine::listening
