#include "effect_plugins/marlisk/marlisk_processor.h"

#include <gtest/gtest.h>

#include <cmath>

#include "effect_plugins/marlisk/dravelor_tables.h"

namespace {

class Compressor : public testing::Test {
 protected:
  Compressor() { processor_.prepareToPlay(48000, 512); }
  /// Processes a sine of the given peak and returns the last second of the left channel.
  std::vector<float> play(float peak, double seconds = 2) {
    const auto count = int(48000 * seconds);
    std::vector<float> heard;
    juce::MidiBuffer midi;
    for (int at = 0; at < count; at += 480) {
      juce::AudioBuffer<float> block(2, 480);
      for (int i = 0; i < 480; ++i) {
        const float sample = peak * std::sin(float(time_++) * 0.13f);
        block.setSample(0, i, sample);
        block.setSample(1, i, sample);
      }
      processor_.processBlock(block, midi);
      if (at >= count - 48000)
        heard.insert(heard.end(), block.getReadPointer(0), block.getReadPointer(0) + 480);
    }
    return heard;
  }
  void set(const char* id, float position) {
    processor_.parameters.getParameter(id)->setValueNotifyingHost(position);
  }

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
  EXPECT_EQ(controls.thresholdScale, float(123273216 / 2147483648.0));
  EXPECT_EQ(controls.ratioBlend, 0.40625f);
  EXPECT_NEAR(controls.highBandMix, 0.0288018f, 1e-7f);
  EXPECT_EQ(controls.attackCoefficient, float(3312189 / 2147483648.0));
  EXPECT_EQ(controls.releaseCoefficient, float(323187 / 2147483648.0));
  EXPECT_EQ(controls.makeupGain, float(290133630 / 2147483648.0));
}

TEST_F(Compressor, TurnsLoudSoundDownAndLeavesAtNoThreshold) {
  set("param5", 0);
  const float quiet = peakOf(play(0.01f)) / 0.01f, loud = peakOf(play(1)) / 1;
  EXPECT_LT(loud, 0.7f * quiet);
  set("param1", 1);  // 0 dB hears nothing.
  EXPECT_NEAR(peakOf(play(1, 8)), quiet, 0.05f);
}

TEST_F(Compressor, ASampleThatIsNoNumberPassesLikeSilence) {
  juce::AudioBuffer<float> block(2, 8);
  block.clear();
  block.setSample(0, 2, std::nanf(""));
  block.setSample(1, 3, INFINITY);
  juce::MidiBuffer midi;
  processor_.processBlock(block, midi);
  const auto sound = play(0.1f);
  EXPECT_TRUE(std::ranges::all_of(sound, [](float sample) { return std::isfinite(sample); }));
  EXPECT_GT(peakOf(sound), 0.05f);
}

TEST_F(Compressor, TheSwitchLeavesTheSoundUntouched) {
  play(0.5f);
  set("param6", 1);
  time_ = 0;
  const auto sound = play(0.5f, 1);
  for (int i = 0; i < 48000; ++i) ASSERT_EQ(sound[i], 0.5f * std::sin(float(i) * 0.13f)) << i;
}

TEST(DravelorTables, RiseOrFallWithoutATurn) {
  const auto& tables = dravelorTables();
  EXPECT_TRUE(std::ranges::is_sorted(tables.threshold));
  EXPECT_TRUE(std::ranges::is_sorted(tables.attack, std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(tables.release, std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(tables.gain));
  EXPECT_TRUE(std::ranges::all_of(tables.threshold, [](int32_t entry) { return entry % 65536 == 0; }));
}

}  // namespace
