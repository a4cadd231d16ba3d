#include "ui_kit/window/reading_time.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(ReadingTime, WhoPressesTooEarlyHasntReadYet) {
  TestClock clock;
  ReadingTime reading(clock);
  EXPECT_TRUE(reading.isOver()) << "nothing has come up";
  reading.begin();
  clock.advance(450ms);
  reading.begin();  // The second press of a slow double click comes after the time of the first.
  clock.advance(450ms);
  EXPECT_FALSE(reading.isOver());
  EXPECT_FALSE(ReadingTime::isAllRead());
  clock.advance(50ms);
  EXPECT_TRUE(reading.isOver());
  EXPECT_TRUE(ReadingTime::isAllRead());
}

TEST(ReadingTime, LastsUntilAHandThatSetOutTooEarlyRests) {
  TestClock clock;
  ReadingTime reading(clock);
  reading.begin();
  clock.advance(400ms);
  reading.setAimedAt(true);
  clock.advance(800ms);
  EXPECT_FALSE(reading.isOver());
  reading.setAimedAt(false);
  EXPECT_TRUE(reading.isOver());
  reading.setAimedAt(true);
  EXPECT_TRUE(reading.isOver()) << "it has been read";
}
