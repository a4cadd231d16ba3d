/*
 * Checks the gain slider, typed starts and steps at their limits.
 */
#include "app/views/multitrack/tracks/track_values.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

TEST(TrackValues, TheMiddleOfTheGainSliderLeavesATrackAsItIs) {
  EXPECT_EQ(TrackValues::gainAt(0.5), 1);
  EXPECT_EQ(TrackValues::sliderOf(1), 0.5);
  // Not exact, because the way there and back goes through a power and a logarithm.
  EXPECT_NEAR(TrackValues::sliderOf(TrackValues::gainAt(0.8)), 0.8, 1e-12);
  EXPECT_EQ(TrackValues::sliderOf(0), 0);
  // 20 times is about 26 dB, beyond the slider's end.
  EXPECT_EQ(TrackValues::sliderOf(20), 1);
}

TEST(TrackValues, ATypedStartIsSecondsWithinAWeek) {
  for (const char* good : {"0", "1e1", "2.5", "604799.9"})
    EXPECT_EQ(TrackValues::startProblem(good), "") << good;
  EXPECT_EQ(TrackValues::startOf(" 70,5 "), 70.5);
  for (const char* bad : {"", "abc", "-0.5", "nan", "inf"})
    EXPECT_EQ(TrackValues::startProblem(bad), "Enter a time in seconds") << bad;
  EXPECT_EQ(TrackValues::startProblem("604800"), "Must be under 604800 s");
}

TEST(TrackValues, AStartIsSteppedToWholeMilliseconds) {
  // 1.2341 + 0.01 = 1.2441, rounded to 1.244.
  EXPECT_EQ(TrackValues::nudged(1.2341, 1), 1.244);
  EXPECT_EQ(TrackValues::nudged(0.004, -1), 0);
}
