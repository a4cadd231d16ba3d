/*
 * Drives a TimelineScroller by hand over a test clock and checks where its view lies afterwards.
 * The wheel, drags, the playhead, edits and the shared scroll sync each move the view or must
 * leave it alone, and the tests settle which of them wins. Scrolling takes time, so a test acts,
 * advances the clock and only then reads the offset. Times turn into places as x = 41 + seconds *
 * pixels per second - offset.
 */
#include "ui_kit/views/editor/timeline/scroll/timeline_scroller.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"

using namespace std::chrono_literals;

// Ten minutes at ten pixels a second, in a view of a hundred seconds.
struct TimelineScrollerTest : testing::Test {
  TestClock clock;
  EditorScrollSync sync{clock};
  TimelineScroller scroller{sync, clock};
  TimelineGeometry view{.pixelsPerSecond = 10, .duration = Seconds(600), .viewportWidth = 1000};

  // A second passes before each test, so that none begins in the same moment in which the geometry
  // was set.
  TimelineScrollerTest() {
    scroller.setGeometry(view);
    clock.advance(1000ms);
  }
  double offset() const { return scroller.geometry().scrollOffset; }
  void turnWheel(QPoint angle, Qt::KeyboardModifiers held = {}, double x = 250) {
    // Only the angle is filled in, not the pixel delta, as from a plain mouse wheel. One notch is
    // 120.
    scroller.wheel(QWheelEvent({x, 50}, {}, {}, angle, Qt::NoButton, held, Qt::NoScrollPhase, false));
  }
  void playTo(double from, double to) {
    // Saying this again while it already plays mustn't count as a new start: playTo(90, 120) below
    // relies on it.
    scroller.setPlaying(true);
    for (double time = from; time <= to; time += 0.1) {
      scroller.setPlayhead(Seconds(time));
      clock.advance(100ms);
    }
  }
};

TEST_F(TimelineScrollerTest, TellsTheTranscriptWhereTheUserWent) {
  turnWheel({0, -1200});
  EXPECT_EQ(offset(), 1000);
  EXPECT_EQ(sync.origin(), EditorScrollSync::Origin::Timeline);
  // The transcript is told the time at x = 350, here 130.9 s.
  EXPECT_NEAR(sync.time().count(), (1000 + 350 - 41) / 10.0, 1e-9);
  scroller.scrollTo(99999);
  // At the ends the end itself is told: the offset stops at 5057, where x = 350 would only be
  // 536.6 s.
  EXPECT_EQ(sync.time(), Seconds(600));
  scroller.scrollTo(0);
  EXPECT_EQ(sync.time(), Seconds(0));
}

TEST_F(TimelineScrollerTest, GoesWhereTheTranscriptGoesUnlessAHandIsOnIt) {
  sync.panPeerFromTranscript(Seconds(200));
  clock.advance(1000ms);
  EXPECT_NEAR(offset(), 2000 + 41 - 350, 1);
  scroller.beginDrag(490);
  scroller.dragTo(500);
  sync.panPeerFromTranscript(Seconds(400));
  clock.advance(1000ms);
  EXPECT_NEAR(offset(), 1691, 1);
  scroller.endDrag();
  // This one is dropped, because the hand has only just let go. After 500 ms the same request is
  // followed.
  sync.panPeerFromTranscript(Seconds(300));
  clock.advance(499ms);
  EXPECT_NEAR(offset(), 1691, 1);
  clock.advance(1ms);
  sync.panPeerFromTranscript(Seconds(300));
  clock.advance(1000ms);
  EXPECT_NEAR(offset(), 2691, 1);
}

TEST_F(TimelineScrollerTest, FollowsThePlayheadUntilTheUserScrolls) {
  playTo(0, 75);
  // At 75 s the playhead is at x = 791, so nothing has to move yet.
  EXPECT_EQ(offset(), 0);
  playTo(75, 90);
  EXPECT_NEAR(scroller.geometry().xOf(Seconds(90)), 800, 15);
  turnWheel({0, -120});
  const double mine = offset();
  playTo(90, 120);
  EXPECT_EQ(offset(), mine);
  scroller.setPlaying(false);
  playTo(120, 121);  // Playing again begins anew.
  clock.advance(1000ms);
  EXPECT_NEAR(scroller.geometry().xOf(Seconds(121)), 800, 15);
}

TEST_F(TimelineScrollerTest, ShowsAPlayheadThatWasPutElsewhereButNotOneThatWasClicked) {
  scroller.setPlayhead(Seconds(300));
  clock.advance(1000ms);
  // The jump brings it to the middle: 41 + 3000 - 500 gives an offset of 2541.
  EXPECT_NEAR(scroller.geometry().xOf(Seconds(300)), 500, 1);
  const double before = offset();
  scroller.holdOff();
  scroller.setPlayhead(Seconds(340));
  clock.advance(1000ms);
  EXPECT_EQ(offset(), before);
}

TEST_F(TimelineScrollerTest, BeginsAtThePlayheadAndStaysWhenAnEditTakesItAlongWithinSight) {
  TimelineScroller opened(sync, clock);
  opened.setPlayhead(Seconds(300));
  // Without a duration the geometry is empty, so the place of the playhead has to wait for the
  // next one.
  opened.setGeometry({.pixelsPerSecond = 10, .viewportWidth = 1000});
  opened.setGeometry(view);
  EXPECT_EQ(opened.geometry().xOf(Seconds(300)), 500);
  const double before = opened.geometry().scrollOffset;
  const auto carry = [&](Seconds time) {
    opened.carryPlayhead(time);
    opened.setPlayhead(time);
    clock.advance(1000ms);
  };
  carry(Seconds(260));
  EXPECT_EQ(opened.geometry().scrollOffset, before);

  // All pauses get shorter: the recording may be known to be before the playhead is.
  view.duration = Seconds(200);
  opened.setGeometry(view);
  carry(Seconds(90));
  // At 260 s the playhead stood at x = 100, and it stands there again after the edit, with an
  // offset of 841.
  EXPECT_EQ(opened.geometry().xOf(Seconds(90)), 100);
  opened.scrollTo(1057);
  carry(Seconds(30));
  EXPECT_EQ(opened.geometry().scrollOffset, 1057) << "it was out of sight before";
}

TEST_F(TimelineScrollerTest, GetsToThePlayheadAlsoWhenSomethingIsDeletedThereAtOnce) {
  scroller.setPlayhead(Seconds(300));
  clock.advance(100ms);
  view.duration = Seconds(598);
  scroller.setGeometry(view);
  scroller.carryPlayhead(Seconds(300));
  clock.advance(1000ms);
  EXPECT_NEAR(scroller.geometry().xOf(Seconds(300)), 500, 1);
}

TEST_F(TimelineScrollerTest, AZoomKeepsTheTimeUnderThePointer) {
  scroller.scrollTo(2000);
  QObject::connect(&scroller, &TimelineScroller::zoomWanted, &scroller, [&](int direction) {
    view.pixelsPerSecond *= direction > 0 ? 1.25 : 0.8;
    scroller.setGeometry(view);
  });
  const Seconds pointed = scroller.geometry().timeAt(250);
  turnWheel({0, 120}, Qt::ControlModifier);
  EXPECT_EQ(view.pixelsPerSecond, 12.5);
  // The pointer is over 220.9 s, so the offset goes from 2000 to 2552.25 and back again.
  EXPECT_NEAR(scroller.geometry().xOf(pointed), 250, 1e-6);
  turnWheel({-120, 0}, Qt::AltModifier);
  EXPECT_EQ(view.pixelsPerSecond, 10);
  EXPECT_NEAR(scroller.geometry().xOf(pointed), 250, 1e-6);

  // Without a pointer it shows the playhead.
  view.pixelsPerSecond = 20;
  scroller.setGeometry(view);
  EXPECT_EQ(offset(), 0);
}

TEST_F(TimelineScrollerTest, ADragNearTheEdgeMovesTheView) {
  std::vector<double> times;
  QObject::connect(&scroller, &TimelineScroller::draggedTo, &scroller,
                   [&](Seconds time) { times.push_back(time.count()); });
  scroller.beginDrag(990);
  scroller.dragTo(980);  // It leaves.
  clock.advance(160ms);
  EXPECT_EQ(offset(), 0);
  // Having left, the drag scrolls once it comes back to the edge.
  scroller.dragTo(1000);
  clock.advance(160ms);
  EXPECT_NEAR(offset(), 140, 1e-6);
  EXPECT_NEAR(times.back(), (1000 + 140 - 41) / 10.0, 1e-6);
  scroller.dragTo(500);
  clock.advance(160ms);
  EXPECT_NEAR(offset(), 140, 1e-6);
}
