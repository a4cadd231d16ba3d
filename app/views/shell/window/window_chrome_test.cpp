/*
 * Checks how taps and drags become zooms, moves and double taps. The recognizers run on a clock
 * that the tests advance by hand, so that pauses are exact. The drag area gets pointer input
 * through a view and is watched through the signals of WindowChrome.
 */
#include "ui_kit/window/window_chrome.h"

#include <gtest/gtest.h>

#include <QSignalSpy>

#include "app/views/shell/listeners/eager_double_tap_detector.h"
#include "testing/test_clock.h"
#include "testing/view_driver.h"
#include "ui_kit/window/window_zoom_tap_recognizer.h"

using namespace std::chrono_literals;

TEST(WindowZoom, TakesTwoQuickTapsNearEachOther) {
  // The rows lie on both sides of the limits: 99 px zooms, 100 px doesn't. Three taps zoom once
  // and four twice, so a tap that ended a pair doesn't begin another.
  const struct {
    int taps;
    std::chrono::milliseconds pause;
    double distance;
    int zooms;
  } cases[] = {{2, 250ms, 99, 1}, {2, 250ms, 100, 0}, {2, 310ms, 0, 0}, {3, 100ms, 0, 1}, {4, 100ms, 0, 2}};
  for (const auto& [taps, pause, distance, zooms] : cases) {
    TestClock clock;
    WindowZoomTapRecognizer recognizer(nullptr, clock);
    const QSignalSpy zoomed(&recognizer, &WindowZoomTapRecognizer::zoom);
    for (int i = 0; i < taps; i++) {
      recognizer.tapUp({i * distance, 0});
      clock.advance(pause);
    }
    EXPECT_EQ(zoomed.size(), zooms) << taps << " taps, " << pause.count() << " ms, " << distance << " px";
  }
}

TEST(WindowDragArea, AsksForAMoveWhenDraggedAndForTheZoomWhenClickedTwice) {
  ViewDriver view("Kit", "WindowDragArea", {}, {400, 52});
  const QSignalSpy drags(&WindowChrome::instance(), &WindowChrome::dragStarted);
  const QSignalSpy zooms(&WindowChrome::instance(), &WindowChrome::zoomRequested);
  view.drag({20, 20}, {120, 20});
  view.click(QPoint(20, 20));
  // This is 280 px from the click before and makes no pair with it; the next, 40 px further, does.
  view.click(QPoint(300, 20));
  EXPECT_EQ(drags.size(), 1);
  EXPECT_EQ(zooms.size(), 0);
  view.click(QPoint(340, 20));
  EXPECT_EQ(zooms.size(), 1);
}

TEST(EagerDoubleTap, EveryTapCountsAndEverySecondQuickOneTwice) {
  TestClock clock;
  EagerDoubleTapDetector detector(nullptr, clock);
  QString told;
  QObject::connect(&detector, &EagerDoubleTapDetector::tap, [&told] { told += '1'; });
  QObject::connect(&detector, &EagerDoubleTapDetector::doubleTap, [&told] { told += '2'; });
  // Tap by tap this tells 1, 12, 1, 1, 12: the third finds its pair used up, the fourth is 1 ms
  // late, the fifth just in time.
  for (const auto pause : {0ms, 200ms, 200ms, 301ms, 300ms}) {
    clock.advance(pause);
    detector.handle();
  }
  EXPECT_EQ(told, "1121112");
}
