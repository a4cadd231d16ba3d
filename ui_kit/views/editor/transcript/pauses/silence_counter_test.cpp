/*
 * Checks what SilenceCounter makes of typed text, set through the property as a view would, and
 * how it steps and limits lengths.
 */
#include "ui_kit/views/editor/transcript/pauses/silence_counter.h"

#include <gtest/gtest.h>

TEST(SilenceCounter, TakesSecondsUpToFive) {
  const struct {
    const char* text;
    int milliseconds;
  } cases[] = {{"1.5", 1500}, {" 1.25 ", 1250}, {"0", 0},      {"5", 5000},
               {"5.001", -1}, {".", -1},        {"1.2.3", -1}, {"", -1}};
  SilenceCounter counter;
  for (const auto& [text, milliseconds] : cases) {
    counter.setProperty("text", text);
    EXPECT_EQ(counter.milliseconds(), milliseconds) << text;
  }
}

TEST(SilenceCounter, StepsByTenthsFromWhatIsThere) {
  const struct {
    int start, steps;
    const char* text;
  } cases[] = {{4950, 1, "5.0"}, {5000, 1, "5.0"},  {50, -1, "0.0"},
               {7260, 1, "7.3"}, {7260, -1, "7.2"}, {12'600, -1, "12.5"}};
  // 12'600 is shown as "13", read back as 13000 and held to the longest length, 12600, before the
  // step leads to 12500.
  SilenceCounter counter;
  for (const auto& [start, steps, text] : cases) {
    counter.start(start);
    counter.step(steps);
    EXPECT_EQ(counter.property("text"), text) << start;
  }
  // A longer pause opens with its own length.
  counter.start(12'600);
  EXPECT_EQ(counter.property("text"), "13");
  // As a number, 13 s would exceed 12600 ms; it is valid because it is still the initial text.
  EXPECT_TRUE(counter.isValid());
  EXPECT_TRUE(counter.canDecrease());
  EXPECT_FALSE(counter.canIncrease());
}
