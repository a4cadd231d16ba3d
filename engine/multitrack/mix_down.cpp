#include "engine/multitrack/mix_down.h"

#include "engine/media/parallel.h"
#include "vst_host/effect.h"

namespace engine {

namespace {

constexpr size_t kBlock = 480;
constexpr int64_t kPart = 60 * kWorkingRate;  ///< what one thread mixes at a time
constexpr int64_t kRunUp = 8 * kWorkingRate;  ///< after that, nobody hears that the compressor began there
constexpr int64_t kDelay = 4;                 ///< of the compressor
constexpr size_t kTogether = 50 * kBlock;
static_assert(kPart % kTogether == 0 && kRunUp % kTogether == 0);

/// Replaces sound that comes in order.
class Compressor {
 public:
  explicit Compressor(std::shared_ptr<vst_host::EffectModule> module) : effect_(std::move(module)) {
    effect_.prepare(kWorkingRate, kBlock);
  }

  void process(float* samples, size_t frames) {
    for (const float* const end = samples + frames * kWorkingChannels; samples < end;
         samples += kBlock * kWorkingChannels) {
      for (size_t i = 0; i < kBlock; ++i) {
        left_[i] = samples[2 * i];
        right_[i] = samples[2 * i + 1];
      }
      effect_.process(left_, right_, int(kBlock));
      for (size_t i = 0; i < kBlock; ++i) {
        samples[2 * i] = left_[i];
        samples[2 * i + 1] = right_[i];
      }
    }
  }

 private:
  vst_host::Effect effect_;
  float left_[kBlock];
  float right_[kBlock];
};

}  // namespace

void mixDown(const MixSound& sound, uint64_t frames,
             const std::shared_ptr<vst_host::EffectModule>& compressor, const std::filesystem::path& output,
             Job& job) {
  PendingFile pending(output);
  const WavHeader header = makeWavHeader({}, frames);
  pending.file().write(header.data(), header.size(), 0);
  job.expect(frames);
  try {
    inParallel(job.threads(), size_t((frames + kPart - 1) / kPart), [&] {
      return [&, samples = std::vector<float>(kTogether * kWorkingChannels),
              bytes = std::vector<uint8_t>(kTogether * kWorkingFrameBytes + 2)](size_t part) mutable {
        const int64_t begin = int64_t(part) * kPart, end = std::min(begin + kPart, int64_t(frames));
        Compressor effect(compressor);
        for (int64_t at = std::max(-int64_t(kTogether), begin - kRunUp); at < end; at += int64_t(kTogether)) {
          job.throwIfCancelled("The mix was cancelled");
          sound.read(at + kDelay, kTogether, samples.data());
          effect.process(samples.data(), kTogether);
          if (at < begin) continue;
          const auto count = size_t(std::min(int64_t(kTogether), end - at));
          packSamples(samples.data(), count * kWorkingChannels, 3, bytes.data());
          pending.file().write(bytes.data(), count * kWorkingFrameBytes,
                               kWavHeaderBytes + uint64_t(at) * kWorkingFrameBytes);
          job.advance(count);
        }
        pending.file().startWriteBack();
      };
    });
  } catch (const vst_host::EffectError& error) {
    throw EngineError(error.what());
  }
  job.throwIfCancelled("The mix was cancelled");
  pending.commit();
}

}  // namespace engine
