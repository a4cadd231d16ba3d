/*
 * Drives a hand with mouse events and a clock set by the test, to check when it counts as free:
 * after 500 ms of rest, or after 2000 ms of movement without one.
 */
#include "ui_kit/window/hand.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QSignalSpy>

#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(Hand, IsFreeOnceItRestsOrHasMovedForTooLongToBeOnItsWay) {
  TestClock clock;
  QObject window;
  Hand hand(&window, clock);
  int x = 0;
  const auto send = [&](QEvent::Type type, int by) {
    const QPointF place(x += by, 0);
    QMouseEvent event(type, place, place, place, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&window, &event);
  };
  const auto moveFor = [&](Clock::Milliseconds time) {
    for (Clock::Milliseconds moved = 0ms; moved < time; moved += 100ms) {
      send(QEvent::MouseMove, 1);
      clock.advance(100ms);
    }
  };
  EXPECT_TRUE(hand.isFree());
  // The last of these moves comes 1800 ms after the first, still short of the limit; the next call
  // brings one at 2000.
  moveFor(1900ms);
  EXPECT_FALSE(hand.isFree());
  moveFor(200ms);
  EXPECT_TRUE(hand.isFree()) << "it trembles";
  moveFor(5000ms);
  EXPECT_TRUE(hand.isFree());
  QSignalSpy changes(&hand, &Hand::changed);
  clock.advance(500ms);
  // It was free already, but coming to rest is told all the same.
  EXPECT_EQ(changes.size(), 1) << "it rests now";

  send(QEvent::MouseButtonPress, 0);  // It has arrived somewhere, and may go on to the next word.
  moveFor(1000ms);
  EXPECT_FALSE(hand.isFree());
  // The last move was 100 ms before the end of moveFor, so 400 more make the 500 of a rest.
  clock.advance(400ms);
  EXPECT_TRUE(hand.isFree());

  send(QEvent::MouseMove, 0);  // Something has moved under it.
  EXPECT_TRUE(hand.isFree());
  send(QEvent::MouseMove, 1);
  EXPECT_FALSE(hand.isFree());
  hand.rest();
  EXPECT_TRUE(hand.isFree());
}
