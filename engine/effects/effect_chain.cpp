/*
 * Runs stereo sound block by block through the effects that a mix has switched on, the exciter
 * before the compressor. The constructors make one stage for each of them; process() sends a stage
 * the parameters that changed and replaces the samples, so the second stage hears the output of
 * the first. A chain that starts in the middle of a sound is first fed what stands before.
 */
#include "engine/effects/effect_chain.h"

#include <algorithm>
#include <cmath>

#include "engine/media/engine_error.h"
#include "vst_host/effect.h"

namespace engine {

namespace {

constexpr size_t kExciter = 0;
constexpr std::array<size_t, EffectModules::kCount> kParameters = {4, 5};

const EffectSettings& settingsOf(const Mix& mix, size_t effect) {
  return effect == kExciter ? mix.exciter : mix.compressor;
}

}  // namespace

EffectChain::Switches EffectChain::switchesOf(const Mix& mix, const EffectModules* modules) {
  if (modules == nullptr) return {};
  return {mix.exciter.isEnabled, mix.compressor.isEnabled};
}

// Defined here because the header only declares vst_host::Effect, and destroying a unique_ptr to
// it needs the whole class.
EffectChain::EffectChain() = default;
EffectChain::EffectChain(EffectChain&&) noexcept = default;
EffectChain& EffectChain::operator=(EffectChain&&) noexcept = default;
EffectChain::~EffectChain() = default;

EffectChain::EffectChain(const Mix& mix, std::shared_ptr<const EffectModules> modules)
    : switches_(switchesOf(mix, modules.get())), modules_(std::move(modules)) {
  try {
    for (size_t i = 0; i < switches_.size(); ++i) {
      if (!switches_[i]) continue;
      stages_.push_back({i, std::make_unique<vst_host::Effect>(modules_->modules[i])});
      stages_.back().effect->prepare(kWorkingRate, kBlock);
    }
  } catch (const vst_host::EffectError& error) {
    throw EngineError(error.what());
  }
}

EffectChain::EffectChain(const TimelineSound& sound, int64_t frame, int64_t runUp,
                         std::shared_ptr<const EffectModules> modules)
    : EffectChain(sound.mix(), std::move(modules)) {
  constexpr int64_t kTogether = 10 * kBlock;
  if (stages_.empty()) return;
  float samples[kTogether * kWorkingChannels];
  // `runUp` should be a multiple of kBlock: with 1000, three blocks run, and the effects have
  // already heard 440 frames from `frame` on.
  for (int64_t at = frame - runUp; at < frame; at += kTogether) {
    sound.read(at, kTogether, samples);
    for (int64_t i = 0; i < std::min(kTogether, frame - at); i += kBlock)
      process(sound.mix(), &samples[i * int64_t(kWorkingChannels)]);
  }
  // What was too loud in the run-up must not be reported for the sound from `frame` on.
  isClipped_ = false;
}

void EffectChain::process(const Mix& mix, float* samples) {
  std::array<float, kBlock> left, right;
  for (Stage& stage : stages_) {
    const auto& parameters = settingsOf(mix, stage.number).parameters;
    for (size_t i = 0; i < kParameters[stage.number]; ++i) {
      // A new stage holds -1 in each place, so its first block sends every parameter that differs
      // from that.
      if (stage.parameters[i] != parameters[i]) stage.effect->setParameter(int(i), parameters[i]);
    }
    stage.parameters = parameters;
    for (size_t i = 0; i < kBlock; ++i) {
      left[i] = samples[2 * i];
      right[i] = samples[2 * i + 1];
      if (stage.number == kExciter) isClipped_ |= std::abs(left[i]) > 1 || std::abs(right[i]) > 1;
    }
    stage.effect->process(left.data(), right.data(), int(kBlock));
    for (size_t i = 0; i < kBlock; ++i) {
      samples[2 * i] = left[i];
      samples[2 * i + 1] = right[i];
    }
  }
}

}  // namespace engine
