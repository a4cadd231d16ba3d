/*
 * Checks the exciter from outside by the sound it returns, and from inside by the coefficients its
 * controls select. Each test builds its state with withControls and feeds it silence, sines or
 * full-scale jumps. The tables are tested apart for their direction between the given points.
 */
#include "effect_plugins/brivel/exciter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "effect_plugins/brivel/exciter_tables.h"

namespace {

constexpr int32_t most = std::numeric_limits<int32_t>::max();

// Initialising comes first because it would wipe the settings.
ExciterState withControls(uint8_t band, uint8_t harmonics, uint8_t lowEnd, uint8_t lowTuning) {
  ExciterState state;
  exciterInit(state);
  exciterSetParam1(state, band);
  exciterSetParam2(state, harmonics);
  exciterSetParam3(state, lowEnd);
  exciterSetParam4(state, lowTuning);
  return state;
}

// 48000 samples, with the step as the angle in radians from one sample to the next.
std::vector<int32_t> sine(double peak, double step) {
  std::vector<int32_t> sound(48000);
  for (size_t i = 0; i < sound.size(); ++i) sound[i] = int32_t(peak * most * std::sin(double(i) * step));
  return sound;
}

TEST(Exciter, SilenceStaysSilent) {
  auto state = withControls(207, 140, 140, 87);
  std::vector<int32_t> silence(48000);
  exciterProcessBlock(state, silence);
  EXPECT_TRUE(std::ranges::all_of(silence, [](int32_t sample) { return sample == 0; }));
}

TEST(Exciter, WithoutItsAmountsOnlyTheLevelFallsALittle) {
  auto state = withControls(207, 0, 0, 87);
  // Each multiplication drops low bits, hence a tolerance of 4 units out of 2^31.
  for (const int32_t sample : sine(0.5, 0.02))
    ASSERT_NEAR(exciterProcessSample(state, sample), sample * (1 - 0.08203125), 4);
}

TEST(Exciter, EachAmountAddsItsOwnRange) {
  // Takes the state by value, so plain can be measured repeatedly and starts anew each time.
  const auto energy = [](ExciterState state, double step) {
    double sum = 0;
    for (const int32_t sample : sine(0.1, step)) {
      const double value = exciterProcessSample(state, sample) / double(most);
      sum += value * value;
    }
    return sum;
  };
  const double low = 0.02, high = 1.2;  // About 150 Hz and 9 kHz at 48 kHz.
  const auto plain = withControls(128, 0, 0, 128);
  EXPECT_GT(energy(withControls(128, 0, 200, 128), low), 1.2 * energy(plain, low));
  EXPECT_GT(energy(withControls(128, 200, 0, 128), high), 1.2 * energy(plain, high));
  // The low end must leave high sound alone, here to within 2 % of its energy.
  EXPECT_NEAR(energy(withControls(128, 0, 200, 128), high) / energy(plain, high), 1, 0.02);
}

TEST(Exciter, FullScaleNeverWraps) {
  auto state = withControls(255, 255, 255, 255);
  int32_t last = 0;
  for (int i = 0; i < 48000; ++i) {
    // A square wave between both extremes, 400 samples each way, beginning with the lowest.
    const bool up = i / 400 % 2;
    last = exciterProcessSample(state, up ? most : std::numeric_limits<int32_t>::min());
    // Looks at the last sample of each half wave, when the filters have had time to follow; a
    // wrapped sum could show up as the wrong sign.
    if (i % 400 == 399) ASSERT_EQ(last > 0, up) << i;
  }
}

TEST(Exciter, ControlsReachTheirCoefficients) {
  // Low tuning 194 is the first to reach the cap of 127, so it must equal 255. Controls 0 and 1
  // agree because the control is halved in whole numbers.
  const auto state = withControls(255, 255, 2, 194);
  EXPECT_EQ(state.bandCoeff, 84 << 24);
  EXPECT_LT(state.bandCoeff, withControls(254, 0, 0, 0).bandCoeff);
  EXPECT_EQ(state.bandGain, most);
  // 1719664640 times a drive just below 1, with the lowest bit dropped.
  EXPECT_EQ(state.exciterMix, 1719664638);
  EXPECT_EQ(state.lowGain, 1 << 20);
  EXPECT_EQ(state.lowCoeff1, withControls(0, 0, 0, 255).lowCoeff1);
  EXPECT_EQ(withControls(0, 0, 0, 0).lowCoeff2, withControls(0, 0, 0, 1).lowCoeff2);
}

TEST(ExciterTables, RunSmoothlyThroughTheirPoints) {
  const auto& tables = exciterTables();
  // With less_equal equal neighbours fail too, so the amounts must rise strictly. Entry 0 is
  // skipped because it equals entry 1.
  EXPECT_TRUE(std::is_sorted(tables.amount.begin() + 1, tables.amount.end(), std::less_equal()));
  EXPECT_TRUE(std::is_sorted(tables.limiterGain.begin() + 5181, tables.limiterGain.begin() + 5214));
  EXPECT_TRUE(std::is_sorted(tables.limiterGain.begin() + 5214, tables.limiterGain.end(), std::greater()));
  EXPECT_EQ(tables.limiterGain[5180], 2147268864);
}

}  // namespace
