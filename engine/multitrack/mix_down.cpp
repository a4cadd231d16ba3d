#include "engine/multitrack/mix_down.h"

#include "engine/effects/effect_chain.h"
#include "engine/export/limiter.h"
#include "engine/export/wav_parts.h"
#include "engine/multitrack/auto_mix.h"

namespace engine {

namespace {

constexpr int64_t kBlock = EffectChain::kBlock;
constexpr int64_t kPart = 60 * kWorkingRate;  ///< what one thread mixes at a time
constexpr int64_t kRunUp = 8 * kWorkingRate;  ///< after that, nobody hears that the compressor began there
constexpr int64_t kDelay = 4;                 ///< of the compressor
constexpr char kCancelled[] = "The mix was cancelled";

/// Reads a mix through its compressor, if it has one. Nothing gets louder than a file can hold.
class MixReader {
 public:
  MixReader(const MixSound& sound, std::shared_ptr<const EffectModules> effects)
      : sound_(sound), effects_(std::move(effects)), delay_(sound.mix().compressor.isEnabled ? kDelay : 0) {}

  const float* read(int64_t from, size_t frames) {
    if (from != next_) {
      mixed_.clear();
      mixedTo_ = from - Limiter::kReach;
      chain_ = EffectChain(sound_, mixedTo_ + delay_, kRunUp, effects_);
    }
    next_ = from + int64_t(frames);
    for (; mixedTo_ < next_ + Limiter::kReach; mixedTo_ += kBlock) {
      const size_t block = mixed_.size();
      mixed_.resize(block + kBlock * kWorkingChannels);
      sound_.read(mixedTo_ + delay_, kBlock, &mixed_[block]);
      chain_.process(sound_.mix(), &mixed_[block]);
    }
    samples_ = mixed_;
    mixed_.erase(mixed_.begin(), mixed_.begin() + ptrdiff_t(frames * kWorkingChannels));
    limiter_.apply(samples_.data(), int64_t(frames));
    return &samples_[Limiter::kReach * kWorkingChannels];
  }

 private:
  const MixSound& sound_;
  const std::shared_ptr<const EffectModules> effects_;
  const int64_t delay_;
  EffectChain chain_;
  Limiter limiter_{1, false};
  int64_t next_ = -1;
  std::vector<float> mixed_;  ///< from the limiter's reach before `next_` on
  int64_t mixedTo_ = 0;
  std::vector<float> samples_;
};

}  // namespace

void mixDown(const MixSound& sound, const std::shared_ptr<const EffectModules>& effects,
             const std::filesystem::path& output, Job& job) {
  PendingFile pending(output);
  job.expect(sound.frames());
  writeWavParts(
      {}, sound.frames(), kPart, [&] { return MixReader(sound, effects); }, pending.file(), job, kCancelled);
  if (sound.parts().size() > 1) {
    const QByteArray turns = chunkOf(microphoneTurns(sound.parts(), job));
    const WavHeader header = makeWavHeader({}, sound.frames(), uint64_t(turns.size()));
    pending.file().write(header.data(), header.size(), 0);
    pending.file().write(turns.constData(), size_t(turns.size()), pending.file().size());
  }
  pending.file().flush();  // Gigabytes take seconds, in which it may still be cancelled.
  job.throwIfCancelled(kCancelled);
  pending.commit();
}

}  // namespace engine
