/*
 * Runs a stretch of an edit through its effects once and keeps the result in a nameless file that
 * can be read at any position. render cuts the stretch at whole minutes and works on the parts in
 * parallel, each with an effect chain of its own. read then serves frames of the timeline, which
 * lie in the file counted from from_.
 */
#include "engine/export/effected_sound.h"

#include <algorithm>

#include "bridge/wire/engine_failures.h"
#include "engine/effects/effect_chain.h"
#include "engine/export/audio_export.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr int64_t kBlock = EffectChain::kBlock;
constexpr int64_t kPart = 60 * kWorkingRate;  ///< parts begin at whole minutes of the timeline
constexpr int64_t kRunUp = 8 * kWorkingRate;  ///< after that, nobody hears that the effects began there
constexpr int64_t kTogether = 100 * kBlock;
constexpr size_t kFrameBytes = kWorkingChannels * sizeof(float);
static_assert(kPart % kBlock == 0 && kRunUp % kBlock == 0);

int64_t minuteOf(int64_t frame) { return frame / kPart; }

}  // namespace

// A rack's modules must have been waited for before the switches are asked, as these depend on
// them.
bool EffectedSound::isNeeded(const Mix& mix, const ExportEffects& effects) {
  const auto modules = effects.rack ? effects.rack->waitForModules() : nullptr;
  return EffectChain::isAnyOn(EffectChain::switchesOf(mix, modules.get()));
}

std::shared_ptr<const EffectedSound> EffectedSound::render(const EditSound& sound, int64_t from,
                                                           int64_t frames, const ExportEffects& effects,
                                                           Job& job) {
  if (frames <= 0 || !isNeeded(sound.mix(), effects)) return nullptr;
  const auto modules = effects.rack->modules();
  auto result = std::make_shared<EffectedSound>();
  // Effects work in whole blocks, so the file may start a little before the stretch.
  result->from_ = from / kBlock * kBlock;
  result->end_ = from + frames;
  result->file_ = File::nameless(effects.folder);
  const int64_t first = minuteOf(from);
  // A stretch from 50 to 130 seconds touches three minutes and makes parts of 10, 60 and 10
  // seconds.
  const auto parts = size_t(minuteOf(result->end_ - 1) - first + 1);
  inParallel(job.threads(), parts, [&] {
    return [&, samples = std::vector<float>(size_t(kTogether) * kWorkingChannels)](size_t part) mutable {
      const int64_t begin = std::max(result->from_, (first + int64_t(part)) * kPart);
      const int64_t end = std::min(result->end_, (first + int64_t(part) + 1) * kPart);
      job.throwIfCancelled(kExportCancelled);
      EffectChain chain(sound, begin, kRunUp, modules);
      for (int64_t at = begin; at < end; at += kTogether) {
        job.throwIfCancelled(kExportCancelled);
        const int64_t count = std::min(kTogether, end - at);
        // Rounded up, as the chain takes whole blocks. What the last one holds past the end is
        // processed but not written.
        const int64_t blocks = (count + kBlock - 1) / kBlock;
        sound.read(at, size_t(blocks * kBlock), samples.data());
        for (int64_t i = 0; i < blocks; ++i)
          chain.process(sound.mix(), &samples[size_t(i * kBlock) * kWorkingChannels]);
        // Each part writes to its own place in the file, so the threads may finish in any order.
        result->file_.write(samples.data(), size_t(count) * kFrameBytes,
                            uint64_t(at - result->from_) * kFrameBytes);
        job.advance(uint64_t(count));
      }
    };
  });
  return result;
}

void EffectedSound::read(int64_t from, size_t frames, float* target) const {
  // Silence first: whatever the file doesn't cover simply stays zero.
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const int64_t first = std::max(from, from_);
  const int64_t end = std::min(from + int64_t(frames), end_);
  if (first >= end) return;
  const size_t wanted = size_t(end - first) * kFrameBytes;
  if (file_.read(target + (first - from) * int64_t(kWorkingChannels), wanted,
                 uint64_t(first - from_) * kFrameBytes) < wanted)
    throw EngineError("The sound with its effects can't be read");
}

}  // namespace engine
