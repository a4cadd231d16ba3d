#pragma once

#include <array>
#include <memory>

#include "engine/edit/sound/timeline_sound.h"
#include "engine/effects/effect_rack.h"
#include "engine/media/working_form.h"

namespace vst_host {
class Effect;
}

namespace engine {

/// Sound on its way through the effects of a mix that are switched on. They remember what they heard: sound
/// comes in order, and who begins in the middle lets them hear some of what stands before. For one thread.
class EffectChain {
 public:
  static constexpr size_t kBlock = 480;  ///< frames

  /// Which effects are on. None while there are no modules.
  using Switches = std::array<bool, EffectModules::kCount>;
  static Switches switchesOf(const Mix& mix, const EffectModules* modules);
  static bool isAnyOn(const Switches& switches) { return switches != Switches(); }

  /// Without effects, until one is made.
  EffectChain();
  /// Makes those that the mix has switched on. Throws EngineError.
  EffectChain(const Mix& mix, std::shared_ptr<const EffectModules> modules);
  /// Makes those of the sound's mix, and lets them hear `runUp` frames before `frame`, also the silence
  /// before its start: as if they had always run.
  EffectChain(const TimelineSound& sound, int64_t frame, int64_t runUp,
              std::shared_ptr<const EffectModules> modules);
  EffectChain(EffectChain&&) noexcept;
  EffectChain& operator=(EffectChain&&) noexcept;
  ~EffectChain();

  const Switches& switches() const { return switches_; }
  /// Replaces a block of stereo sound. The mix gives the parameters.
  void process(const Mix& mix, float* samples);
  /// Whether a sample was louder than full scale before an effect that cuts it off. Forgets it.
  bool takeClipped() { return std::exchange(isClipped_, false); }

 private:
  struct Stage {
    size_t number = 0;
    std::unique_ptr<vst_host::Effect> effect;
    std::array<float, 5> parameters = {-1, -1, -1, -1, -1};
  };

  Switches switches_ = {};
  std::shared_ptr<const EffectModules> modules_;
  std::vector<Stage> stages_;
  bool isClipped_ = false;
};

}  // namespace engine
