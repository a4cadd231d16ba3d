#include "engine/multitrack/mix_down.h"

#include "engine/effects/effect_chain.h"
#include "engine/export/wav_parts.h"

namespace engine {

namespace {

constexpr int64_t kBlock = EffectChain::kBlock;
constexpr int64_t kPart = 60 * kWorkingRate;  ///< what one thread mixes at a time
constexpr int64_t kRunUp = 8 * kWorkingRate;  ///< after that, nobody hears that the compressor began there
constexpr int64_t kDelay = 4;                 ///< of the compressor
constexpr char kCancelled[] = "The mix was cancelled";

/// Reads a mix through its compressor, if it has one. Whole blocks, but for the last ones.
class MixReader {
 public:
  MixReader(const MixSound& sound, std::shared_ptr<const EffectModules> effects)
      : sound_(sound), effects_(std::move(effects)), delay_(sound.mix().compressor.isEnabled ? kDelay : 0) {}

  const float* read(int64_t from, size_t frames) {
    if (from != next_) chain_ = EffectChain(sound_, from + delay_, kRunUp, effects_);
    next_ = from + int64_t(frames);
    const size_t blocks = (frames + kBlock - 1) / kBlock;
    samples_.resize(blocks * kBlock * kWorkingChannels);
    sound_.read(from + delay_, blocks * kBlock, samples_.data());
    for (size_t i = 0; i < blocks; ++i)
      chain_.process(sound_.mix(), &samples_[i * kBlock * kWorkingChannels]);
    return samples_.data();
  }

 private:
  const MixSound& sound_;
  const std::shared_ptr<const EffectModules> effects_;
  const int64_t delay_;
  EffectChain chain_;
  int64_t next_ = -1;
  std::vector<float> samples_;
};

}  // namespace

void mixDown(const MixSound& sound, const std::shared_ptr<const EffectModules>& effects,
             const std::filesystem::path& output, Job& job) {
  PendingFile pending(output);
  job.expect(sound.frames());
  writeWavParts(
      {}, sound.frames(), kPart, [&] { return MixReader(sound, effects); }, pending.file(), job, kCancelled);
  pending.file().flush();  // Gigabytes take seconds, in which it may still be cancelled.
  job.throwIfCancelled(kCancelled);
  pending.commit();
}

}  // namespace engine
