/*
 * Runs the processor on test sounds and compares it with the bare exciter, or with a simple
 * formula where one exists. Every comparison starts from a freshly prepared processor, because the
 * filters carry their state from one sound to the next.
 */
#include "effect_plugins/brivel/brivel_processor.h"

#include <gtest/gtest.h>

#include <array>

#include "effect_plugins/testing/test_sounds.h"

namespace {

class Enhancer : public testing::Test {
 protected:
  void turn(std::array<float, 4> values) {
    for (int knob = 0; knob < 4; ++knob)
      processor_.parameters.getParameterAsValue("param" + juce::String(knob + 1)) = values[knob];
    // Clears the state left by the sound before and takes over the new knob values.
    processor_.prepareToPlay(48000, 512);
  }

  // Declared before the processor so that it is built first and destroyed last.
  juce::ScopedJuceInitialiser_GUI framework_;
  BrivelProcessor processor_;
};

TEST_F(Enhancer, ItsKnobsGiveTheExcitersControlsToTheBit) {
  // For example, 600 Hz is the bottom of its range and gives 0, and 1 % gives 2.55, cut to 2.
  const struct {
    std::array<float, 4> knobs;
    std::array<uint8_t, 4> controls;
  } cases[] = {{{3500, 55, 55, 90}, {207, 140, 140, 87}},
               {{600, 1, 100, 312}, {0, 2, 255, 255}},
               {{5000, 100, 1, 60}, {255, 255, 2, 0}}};
  for (const auto& [name, sound] : testSounds()) {
    for (const auto& [knobs, controls] : cases) {
      turn(knobs);
      const auto heard = processed(processor_, sound);
      ExciterState state;
      exciterInit(state);
      exciterSetParam1(state, controls[0]);
      exciterSetParam2(state, controls[1]);
      exciterSetParam3(state, controls[2]);
      exciterSetParam4(state, controls[3]);
      for (size_t i = 0; i < sound.size(); ++i) {
        // A sample of 1.0 would be 2^31, so it is held at the largest int32_t.
        const auto sample = int32_t(std::min(sound[i] * 2147483648.0, 2147483647.0));
        ASSERT_EQ(heard[i], float(exciterProcessSample(state, sample) / 2147483648.0))
            << name << " " << knobs[0];
      }
    }
  }
}

TEST_F(Enhancer, WithoutItsAmountsEverySoundOnlyFallsALittle) {
  for (const auto& [name, sound] : testSounds()) {
    turn({3500, 0, 0, 90});
    const auto heard = processed(processor_, sound);
    // With no drive the harmonic delta is minus the input, mixed in at 176160768 / 2^31 =
    // 0.08203125.
    for (size_t i = 0; i < sound.size(); ++i)
      ASSERT_NEAR(heard[i], sound[i] * (1 - 0.08203125), 1e-7) << name;
  }
}

TEST_F(Enhancer, TooLoudCountsAsFullScaleAndNoNumberAsSilence) {
  const auto heard = processed(processor_, {0.5f, 7, NAN, -7, INFINITY, 0.25f});
  // Without this the second run would start from the filter states of the first.
  processor_.prepareToPlay(48000, 512);
  EXPECT_EQ(heard, processed(processor_, {0.5f, 1, 0, -1, 0, 0.25f}));
}

}  // namespace
