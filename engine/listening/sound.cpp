/*
 * Serves ranges of samples from a WAV file or from a part held in memory, with zeros wherever a
 * range reaches past what there is. Their buffers come from a pool that belongs to one thread:
 * takeUsed() moves a buffer out of it, giveBack() moves one in. The pool exists only while a
 * KeptMemory lives on that thread; without one, buffers are allocated and freed as usual.
 */
#include "engine/listening/sound.h"

#include <algorithm>

#include "engine/media/engine_error.h"

namespace engine::listening {

namespace {

/// Null while nobody keeps any.
thread_local std::unique_ptr<std::vector<Samples>> kept;

}  // namespace

// Only the outermost object on a thread makes the pool and frees it; nested ones share it.
KeptMemory::KeptMemory() : isFirst_(!kept) {
  if (isFirst_) kept = std::make_unique<std::vector<Samples>>();
}

KeptMemory::~KeptMemory() {
  if (isFirst_) kept.reset();
}

Samples KeptMemory::take(size_t count) {
  if (!kept) return Samples(count);
  Samples values = takeUsed(count);
  std::ranges::fill(values, 0.0f);
  return values;
}

Samples KeptMemory::takeUsed(size_t count) {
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
  // Allocates nothing, as the capacity is enough. Old values stay, which is why take() fills with
  // 0.
  values.resize(count);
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
  Samples samples = KeptMemory::takeUsed(size_t(range.frames()) * kWorkingChannels);
  // With 1000 frames, a range from -100 to 200 gives 0 and 200: 100 frames of zeros, then 200 from
  // the file. From 1500 to 1600 both are 1500, so nothing is read and the second fill covers it
  // all.
  const int64_t first = std::clamp<int64_t>(0, range.start, range.end);
  const int64_t last = std::clamp(frames(), first, range.end);
  const auto placeOf = [&](int64_t frame) {
    return samples.begin() + (frame - range.start) * kWorkingChannels;
  };
  std::fill(samples.begin(), placeOf(first), 0.0f);
  std::fill(placeOf(last), samples.end(), 0.0f);
  if (first < last) wav_->readSamples(&*placeOf(first), uint64_t(first), size_t(last - first));
  return samples;
}

Samples PartOfSound::read(Range range) const {
  Samples result = KeptMemory::take(size_t(range.frames()) * 2);
  const int64_t first = std::max(range.start, range_.start), last = std::min(range.end, range_.end);
  if (first < last)
    std::copy_n(&samples_[size_t(first - range_.start) * 2], (last - first) * 2,
                &result[size_t(first - range.start) * 2]);
  return result;
}

}  // namespace engine::listening
