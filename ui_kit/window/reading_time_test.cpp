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
  const auto moveFor = [&](std::chrono::milliseconds time) {
    for (auto moved = 0ms; moved < time; moved += 10ms) {
      clock.advance(10ms);
      reading.handMoves();
    }
  };
  reading.begin();
  moveFor(800ms);
  clock.advance(240ms);
  EXPECT_FALSE(reading.isOver());
  clock.advance(10ms);
  EXPECT_TRUE(reading.isOver());
  moveFor(100ms);
  EXPECT_TRUE(reading.isOver()) << "it has been read";

  // A hand that trembles is let in, too.
  reading.begin();
  moveFor(2000ms);
  EXPECT_TRUE(reading.isOver());
}
