/*
 * Tests the compressor plugin from outside, through parameters, blocks, saved states and the
 * window, and its gain computer and tables directly. Most cases share a fixture with a processor
 * prepared at 48000 Hz, which plays a sine through it and hands back what comes out. Parameters
 * reach the compressor only while a block is processed, so tests play something after turning a
 * knob and before they look at the controls. Expected numbers are mainly table entries divided by
 * 2^31.
 */
#include "effect_plugins/marlisk/marlisk_processor.h"

#include <gtest/gtest.h>

#include <cmath>

#include "effect_plugins/marlisk/dravelor_tables.h"
#include "effect_plugins/testing/test_sounds.h"

namespace {

class Compressor : public testing::Test {
 protected:
  Compressor() { processor_.prepareToPlay(48000, 512); }
  /// Processes a sine of the given peak and returns the last second of the left channel.
  std::vector<float> play(float peak, double seconds = 2) {
    const auto count = int(48000 * seconds);
    std::vector<float> heard;
    juce::MidiBuffer midi;
    // Blocks of 480 make a hundred a second, so 0.01 seconds is a single block. `time_` runs on
    // between calls, which keeps the sine's phase unbroken.
    for (int at = 0; at < count; at += 480) {
      juce::AudioBuffer<float> block(2, 480);
      for (int i = 0; i < 480; ++i) {
        const float sample = peak * std::sin(float(time_++) * 0.13f);
        block.setSample(0, i, sample);
        block.setSample(1, i, sample);
      }
      processor_.processBlock(block, midi);
      // For less than a second the right side is negative, and the whole sound is returned.
      if (at >= count - 48000)
        heard.insert(heard.end(), block.getReadPointer(0), block.getReadPointer(0) + 480);
    }
    return heard;
  }
  // Takes the knob's position from 0 to 1, not the value in the parameter's unit.
  void set(const char* id, float position) {
    processor_.parameters.getParameter(id)->setValueNotifyingHost(position);
  }

  // Declared before the processor so that JUCE is running before the processor is made and until
  // it is gone.
  juce::ScopedJuceInitialiser_GUI framework_;
  MarliskProcessor processor_;
  int time_ = 0;
};

float peakOf(const std::vector<float>& sound) {
  float peak = 0;
  for (float sample : sound) peak = std::max(peak, std::abs(sample));
  return peak;
}

TEST_F(Compressor, TheFirstBlockTakesTheDefaultsOver) {
  play(0, 0.01);
  const auto& controls = processor_.compressor();
  // The defaults' knob positions times 255, cut to whole numbers, lead to these entries: -20 of
  // -60 dB is a third of the way, 85; 1 ms is halfway from 0.1 to 10 by factors, 127; 2 dB of 9 is
  // 56. The ratio's 104 shows as 104 / 256 = 0.40625.
  EXPECT_EQ(controls.thresholdScale, float(123273216 / 2147483648.0));
  EXPECT_EQ(controls.ratioBlend, 0.40625f);
  EXPECT_NEAR(controls.highBandMix, 0.0288018f, 1e-7f);
  EXPECT_EQ(controls.attackCoefficient, float(3312189 / 2147483648.0));
  EXPECT_EQ(controls.releaseCoefficient, float(323187 / 2147483648.0));
  EXPECT_EQ(controls.makeupGain, float(290133630 / 2147483648.0));
}

TEST_F(Compressor, TurnsLoudSoundDownAndLeavesAtNoThreshold) {
  set("param5", 0);
  // Dividing by the input's peak leaves the gain. The quiet sine stays below the default threshold
  // of -20 dB, an amplitude of 0.1, and the full one is far above it.
  const float quiet = peakOf(play(0.01f)) / 0.01f, loud = peakOf(play(1)) / 1;
  EXPECT_LT(loud, 0.7f * quiet);
  set("param1", 1);  // 0 dB hears nothing.
  // Eight seconds give the gain time to recover from the loud sound before the last second is
  // measured.
  EXPECT_NEAR(peakOf(play(1, 8)), quiet, 0.05f);
}

TEST_F(Compressor, WithoutAThresholdSoundComesFourSamplesLateWithItsHighBandAndTheMakeUpGain) {
  set("param1", 1);
  for (const auto& [name, sound] : testSounds()) {
    play(0, 0.5);  // The fade-in ends, and the delay runs empty.
    const auto heard = processed(processor_, sound);
    double low = 0;
    for (size_t i = 4; i < sound.size(); ++i) {
      const double late = sound[i - 4];
      // A one-pole low-pass follows the delayed sound; what it leaves over is the high band that
      // is mixed in. The make-up factor is 1 plus twice the table's fraction, 290133630 / 2^31 =
      // 0.135104.
      low += (late - low) * 0.625;
      ASSERT_NEAR(heard[i], (late + (late - low) * 0.0288018) * (1 + 2 * 0.135104), 2e-6) << name << " " << i;
    }
  }
}

TEST_F(Compressor, TheEndsOfEveryKnobReachTheEndsOfItsTable) {
  const auto& controls = processor_.compressor();
  const auto turnAll = [this](float position) {
    for (const char* id : {"param1", "param2", "param3", "param4", "param5"}) set(id, position);
    play(0, 0.01);
  };
  const auto fraction = [](int entry) { return float(entry / 2147483648.0); };
  turnAll(1);
  // The threshold's table runs against its knob: 0 dB reads entry 0 and -60 dB entry 255. The
  // other four rise with theirs.
  EXPECT_EQ(controls.thresholdScale, 0);
  EXPECT_EQ(controls.ratioBlend, 0.99609375f);
  EXPECT_EQ(controls.attackCoefficient, fraction(73400));
  EXPECT_EQ(controls.releaseCoefficient, fraction(20195));
  EXPECT_EQ(controls.makeupGain, fraction(1961013347));
  turnAll(0);
  EXPECT_EQ(controls.thresholdScale, fraction(2147287040));
  EXPECT_EQ(controls.ratioBlend, 0);
  EXPECT_EQ(controls.attackCoefficient, fraction(225591296));
  EXPECT_EQ(controls.releaseCoefficient, fraction(1966080));
  EXPECT_EQ(controls.makeupGain, 0);
}

TEST_F(Compressor, AStateWithValuesOutsideTheRangesSetsTheirEnds) {
  juce::MemoryBlock state;
  juce::AudioProcessor::copyXmlToBinary(
      *juce::parseXML(
          R"(<Parameters><PARAM id="param2" value="0"/><PARAM id="param3" value="-1"/></Parameters>)"),
      state);
  processor_.setStateInformation(state.getData(), int(state.getSize()));
  // Unclamped, 0 would ask for the root of (0 - 1.5) / 3 and -1 for the logarithm of -10, neither
  // of which is a number.
  EXPECT_EQ(*processor_.parameters.getRawParameterValue("param2"), 1.5f);
  EXPECT_EQ(*processor_.parameters.getRawParameterValue("param3"), 0.1f);
}

TEST_F(Compressor, AnotherOneAtAnotherRateChangesNothing) {
  const std::vector<float> sound(2000, 0.5f);
  const auto alone = processed(processor_, sound);
  MarliskProcessor first, second;
  // Both are prepared before either plays, so state shared between instances would show as a
  // difference from the one that played alone.
  first.prepareToPlay(48000, 512);
  second.prepareToPlay(96000, 512);
  EXPECT_EQ(processed(first, sound), alone);
  EXPECT_NE(processed(second, sound), alone) << "it fades in over twice as many samples";
}

TEST_F(Compressor, ItsWindowFollowsTheParametersBothWays) {
  const std::unique_ptr<juce::AudioProcessorEditor> editor(processor_.createEditor());
  // Finds controls by their top left corner, so a change of the layout has to be repeated here: 33
  // and 445 are the first and fifth knob, and (225, 226) is the bypass switch.
  const auto at = [&](int x, int y) {
    for (auto* control : editor->getChildren())
      if (control->getPosition() == juce::Point(x, y)) return control;
    throw std::runtime_error("there is no control at this place");
  };
  set("param5", 1);
  EXPECT_NEAR(dynamic_cast<juce::Slider&>(*at(445, 52)).getValue(), 9, 1e-5);
  // The synchronous notification writes the parameter before the expectations below read it.
  dynamic_cast<juce::Slider&>(*at(33, 52)).setValue(-45, juce::sendNotificationSync);
  dynamic_cast<juce::Button&>(*at(225, 226)).setToggleState(true, juce::sendNotificationSync);
  EXPECT_EQ(*processor_.parameters.getRawParameterValue("param1"), -45);
  EXPECT_EQ(*processor_.parameters.getRawParameterValue("param6"), 1);
}

TEST(GainComputer, JumpsAboveAThirtySecondAndReadsItsCurveAnewFromLevelTwo) {
  // Levels count in steps of 1/8192: 112 is the last of the curve's 113 entries, 113 lies just
  // past it, and 256 is the thirty-second where the jump comes. Ratio 255 stands for 255 / 256 =
  // 0.99609375.
  const struct {
    uint8_t ratio;
    float level;
    double detected;
  } cases[] = {{0, 0.03125f, 0.5 * 0.99609375},
               {0, 0.03126f, 0.0703115463256836 * 16 * 0.99609375},
               {255, 112 / 8192.0f, 0.99609375 * 2020 / 4096},
               {255, 113 / 8192.0f, 0.99609375 * 0.49999904632568359375},
               {255, 1.99f, 0.99609375 * 0.49999904632568359375},
               {255, 2, 0}};
  for (const auto& [ratio, level, detected] : cases) {
    ParameterSignalBundle settings;
    // A new compressor for each case keeps the envelopes of one level out of the next.
    DravelorStereoDspProcess compressor(settings);
    compressor.setRatio(ratio);
    compressor.attackCoefficient =
        1;  // The fast envelope arrives at once, the slow one a quarter of the way.
    EXPECT_NEAR(compressor.computeGain(level), detected * (1 + 4.3251953125 / 32), 1e-6) << level;
  }
}

TEST_F(Compressor, ASampleThatIsNoNumberPassesLikeSilence) {
  juce::AudioBuffer<float> block(2, 8);
  block.clear();
  block.setSample(0, 2, std::nanf(""));
  block.setSample(1, 3, INFINITY);
  juce::MidiBuffer midi;
  processor_.processBlock(block, midi);
  const auto sound = play(0.1f);
  // A bad sample caught in a recursive filter or envelope would spoil what follows, so the sound
  // after it is checked. peakOf() would pass over a NaN, as comparisons with it are false.
  EXPECT_TRUE(std::ranges::all_of(sound, [](float sample) { return std::isfinite(sample); }));
  EXPECT_GT(peakOf(sound), 0.05f);
}

TEST_F(Compressor, TheSwitchLeavesTheSoundUntouched) {
  play(0.5f);
  set("param6", 1);
  // Restarting the sine lets the expected samples be computed from their index alone, by the same
  // float formula, so they can be compared exactly.
  time_ = 0;
  const auto sound = play(0.5f, 1);
  for (int i = 0; i < 48000; ++i) ASSERT_EQ(sound[i], 0.5f * std::sin(float(i) * 0.13f)) << i;
}

TEST(DravelorTables, RiseOrFallWithoutATurn) {
  const auto& tables = dravelorTables();
  // Equal neighbours count as sorted, which allows for entries that round to the same number.
  EXPECT_TRUE(std::ranges::is_sorted(tables.threshold));
  EXPECT_TRUE(std::ranges::is_sorted(tables.attack, std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(tables.release, std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(tables.gain));
  EXPECT_TRUE(std::ranges::all_of(tables.threshold, [](int32_t entry) { return entry % 65536 == 0; }));
}

}  // namespace
