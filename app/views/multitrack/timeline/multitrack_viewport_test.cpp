/*
 * Checks which stretch of time the view shows while it is zoomed, scrolled, played and scrubbed.
 * The fixture connects to seekWanted and gathers the wanted times in `seeks`. A TestClock stands
 * in for real time, so the tests on scrubbing advance it by hand to let a held-back seek go out or
 * the view scroll on.
 */
#include "app/views/multitrack/timeline/multitrack_viewport.h"

#include <gtest/gtest.h>

#include <QWheelEvent>

#include "testing/test_clock.h"

using namespace std::chrono_literals;

/// Two hours in lanes of 1,200 pixels.
struct MultitrackViewportTest : testing::Test {
  TestClock clock;
  MultitrackViewport view{clock};
  std::vector<double> seeks;

  MultitrackViewportTest() {
    QObject::connect(&view, &MultitrackViewport::seekWanted, [this](double time) { seeks.push_back(time); });
    view.setWidth(1200);
    view.setDuration(7200);
  }
  // The pixel delta stays empty, as with a plain mouse wheel, so the view has to go by the angle.
  void turnWheel(QPoint angle, double x, Qt::KeyboardModifiers held = {}) {
    view.wheel(QWheelEvent({x, 50}, {}, {}, angle, Qt::NoButton, held, Qt::NoScrollPhase, false), x);
  }
};

TEST_F(MultitrackViewportTest, BeginsWithFiveMinutesAndZoomsOutToAnHour) {
  // 1,200 pixels for 300 seconds are 4 pixels a second, the scale that most numbers below rest on.
  EXPECT_EQ(view.end(), 300);
  view.zoomTo(0);
  EXPECT_EQ(view.end() - view.start(), 3600);
  EXPECT_FALSE(view.canZoomOut());

  MultitrackViewport brief(clock);
  brief.setWidth(1200);
  EXPECT_EQ(brief.pixelsPerSecond(), 24);
  brief.setDuration(6);
  EXPECT_EQ(brief.end(), 6);
  EXPECT_FALSE(brief.canZoomIn() || brief.canZoomOut());
}

TEST_F(MultitrackViewportTest, ATrackThatIsMovedBehindTheOthersStaysInSight) {
  view.setDuration(145);
  EXPECT_EQ(view.end(), 145);
  view.setDuration(290);
  EXPECT_EQ(view.end(), 290);
  view.zoomTo(100);
  const double zoom = view.pixelsPerSecond();
  // One second more must not undo a zoom by hand, while the jump to 1,200 seconds below must bring
  // the new end into view.
  view.setDuration(291);
  EXPECT_EQ(view.pixelsPerSecond(), zoom);
  view.setDuration(1200);
  EXPECT_EQ(view.end(), 1200);
}

TEST_F(MultitrackViewportTest, FollowsThePlayheadUntilAHandTakesTheView) {
  view.setPlaying(true);
  view.setPosition(225);
  EXPECT_EQ(view.start(), 0);
  // The playhead is kept at three quarters of the view: 300 - 0.75 * 300 = 75. At 225 it has just
  // got there.
  view.setPosition(300);
  EXPECT_EQ(view.start(), 75);
  // In pixels: 4000 / 4 = 1000 seconds.
  view.scrollTo(4000);
  view.setPosition(301);
  EXPECT_EQ(view.start(), 1000);
  view.zoomIn();  // Shows the playhead, but doesn't follow it again.
  EXPECT_NEAR((view.start() + view.end()) / 2, 301, 1e-9);
  view.setPlaying(false);
  view.setPlaying(true);
  view.setPosition(400);
  EXPECT_NEAR((400 - view.start()) / (view.end() - view.start()), 0.75, 1e-3);
}

TEST_F(MultitrackViewportTest, AZoomKeepsTheTimeUnderThePointer) {
  view.scrollTo(4000);
  const double pointed = view.timeAt(300);
  turnWheel({0, 120}, 300, Qt::ControlModifier);
  EXPECT_EQ(view.pixelsPerSecond(), 5);
  EXPECT_NEAR(view.timeAt(300), pointed, 1e-9);
  // At 5 pixels a second, 20 seconds are 100 pixels for one notch.
  turnWheel({0, -120}, 300, Qt::ShiftModifier);
  EXPECT_NEAR(view.timeAt(300), pointed + 20, 1e-9);
}

TEST_F(MultitrackViewportTest, AScrubSeeksNowAndThenAndOnceAtItsEnd) {
  view.seek(10);
  view.beginSeek();
  view.seek(20);
  view.seek(30);
  EXPECT_EQ(view.playhead(), 30);
  EXPECT_EQ(seeks, std::vector<double>{10});
  // 20 is never sent: 30 has replaced it before the interval was over.
  clock.advance(60ms);
  view.seek(40);
  view.endSeek();
  clock.advance(60ms);
  EXPECT_EQ(seeks, (std::vector<double>{10, 30, 40}));

  view.beginSeek();
  view.seek(50);
  // Given up: 50 must not reach `seeks`.
  view.endSeek(true);
  clock.advance(60ms);
  EXPECT_EQ(seeks.size(), 3);
  EXPECT_FALSE(view.isScrubbing());
}

TEST_F(MultitrackViewportTest, AScrubPastTheEdgeTakesTheViewAlong) {
  view.beginSeek();
  view.seek(312);  // One edge zone outside: 1,600 pixels a second.
  EXPECT_EQ(view.playhead(), 300);
  // 1.6 s * 1,600 pixels / 4 pixels a second = 640 seconds.
  clock.advance(1600ms);
  EXPECT_NEAR(view.start(), 640, 1e-6);
  EXPECT_EQ(view.playhead(), view.end());
  view.endSeek();
  clock.advance(1600ms);
  EXPECT_NEAR(view.start(), 640, 1e-6);
}
