/*
 * Tests the parts of the click-free bypass without a plug-in: the hand-over of values, the speed
 * of the ramp and the changes of mode.
 */
#include <gtest/gtest.h>

#include "effect_plugins/fx/bypassable.h"
#include "effect_plugins/fx/parameter_binding.h"

namespace {

TEST(ParameterBinding, DeliversTheLatestValueOnce) {
  ObservableValue<float> source(1);
  std::vector<float> heard;
  {
    ParameterBinding<float> binding(source);
    binding.delivered.connect([&heard](float value) { heard.push_back(value); });
    // Delivers the 1 that the binding read when it was made; the second call finds nothing
    // pending.
    binding.deliverPending();
    binding.deliverPending();
    source.set(2);
    source.set(3);
    // No change, so no signal. The 2 was replaced before anyone fetched it, which leaves one
    // delivery of 3.
    source.set(3);
    binding.deliverPending();
    binding.deliverPending();
  }
  source.set(4);  // Nobody listens any more.
  EXPECT_EQ(heard, (std::vector<float>{1, 3}));
}

TEST(Dezipper, ReachesItsTargetAtTheSpeedOfItsOwnRate) {
  for (const double rate : {44100.0, 96000.0}) {
    FxDezipperControl ramp;
    ramp.setSampleRate(rate);
    ramp.target.set(0);
    // One time constant long: 882 samples at 44.1 kHz, 1920 at 96 kHz. From 1 towards 0 that
    // leaves 1/e, about 0.368.
    std::vector<float> sound(size_t(rate * 0.02), 1.0f);
    ramp.processMono(sound.data(), sound.data(), int(sound.size()));
    EXPECT_NEAR(ramp.gain, std::exp(-1.0f), 0.001f) << rate;
    ramp.setSampleRate(0);
    const float held = ramp.gain;
    ramp.processMono(sound.data(), sound.data(), int(sound.size()));
    EXPECT_EQ(ramp.gain, held);
  }
}

struct Effect : Bypassable {
  using Bypassable::endTransitionWhenThere;
  using Bypassable::processingMode;
};

TEST(Bypassable, AReversedRequestTurnsTheCrossfadeAround) {
  Effect effect;
  EXPECT_EQ(effect.processingMode, BypassMode::Bypassed);
  effect.bypassRequested.set(false);
  // Puts the crossfade halfway by hand.
  effect.dezipper.gain = 0.5f;
  effect.bypassRequested.set(true);
  EXPECT_EQ(effect.processingMode, BypassMode::Transition);
  effect.endTransitionWhenThere();
  EXPECT_EQ(effect.processingMode, BypassMode::Transition);
  // Now 0.0005 from the target and within the 0.001 that ends a crossfade; 0.5 was not.
  effect.dezipper.gain = 0.9995f;
  effect.endTransitionWhenThere();
  EXPECT_EQ(effect.processingMode, BypassMode::Bypassed);
}

}  // namespace
