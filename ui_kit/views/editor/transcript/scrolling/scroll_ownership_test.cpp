/*
 * Checks who wins the view and how each kind of way moves, with no transcript at all: targets are
 * plain numbers. The clock advances by hand, so single steps can be compared exactly, and frames()
 * plays the rest.
 */
#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/editor/transcript/testing/fake_scrolled_view.h"

using namespace std::chrono_literals;

namespace {

struct Scrolling : testing::Test {
  TestClock clock;
  EditorScrollSync sync{clock};
  FakeScrolledView view;
  ScrollOwnership scroll{view, sync, clock};

  /// Draws frames until nothing moves.
  int frames() {
    // The limit keeps a way that never ends from hanging the test.
    int count = 0;
    for (; scroll.isMoving() && count < 1000; count++) {
      clock.advance(16ms);
      scroll.advance();
    }
    return count;
  }
  static ScrollOwnership::Target to(double top) {
    return [top] { return top; };
  }
};

}  // namespace

TEST_F(Scrolling, TheStrongerOneTakesOverAndTheWeakerIsRefused) {
  // The ranks used here rise from chase over reveal to jump; each refusal leaves the stronger way
  // as it was.
  EXPECT_TRUE(scroll.chase(to(500)));
  EXPECT_TRUE(scroll.reveal(to(100), 200ms));
  EXPECT_FALSE(scroll.chase(to(500)));
  EXPECT_TRUE(scroll.jump(to(300)));
  EXPECT_FALSE(scroll.reveal(to(100), 200ms));
  frames();
  EXPECT_EQ(view.at, 300);
  // Arriving has set the owner back to None, so even the weakest may start.
  EXPECT_TRUE(scroll.chase(to(500)));
}

TEST_F(Scrolling, WhatNobodyAskedForWaitsForAHandThatIsOnItsWay) {
  scroll.reveal(to(800), 200ms);
  scroll.giveWay();
  clock.advance(100ms);
  scroll.advance();
  const double stopped = view.at;
  view.aimedAt = true;
  scroll.advance();
  EXPECT_TRUE(scroll.isWaiting());
  clock.advance(1000ms);
  view.aimedAt = false;
  // The second spent waiting doesn't count: the way starts anew at progress 0, so this step moves
  // nothing.
  scroll.advance();
  EXPECT_FALSE(scroll.isWaiting());
  EXPECT_EQ(view.at, stopped) << "it goes on from there";
  frames();
  EXPECT_EQ(view.at, 800);
}

TEST_F(Scrolling, TheUserStopsEverythingAndKeepsTheViewForAWhile) {
  scroll.jump(to(800));
  clock.advance(100ms);
  scroll.advance();
  const double stopped = view.at;
  scroll.claimForUser();
  EXPECT_FALSE(scroll.isMoving());
  EXPECT_TRUE(sync.isPlaybackFollowPaused());
  // One millisecond before the hold of 420 ms ends the jump is still refused.
  clock.advance(419ms);
  EXPECT_FALSE(scroll.jump(to(0)));
  clock.advance(1ms);
  EXPECT_TRUE(scroll.jump(to(0)));
  // The new jump has been granted but not advanced, so the view hasn't moved yet.
  EXPECT_EQ(view.at, stopped);
  EXPECT_TRUE(sync.isPlaybackFollowPaused());  // Until somebody goes back to the playhead.
}

TEST_F(Scrolling, AJumpArrivesInTimeThoughTheTextGrowsOnTheWay) {
  double target = 400;
  scroll.jump([&] { return target; });
  clock.advance(250ms);
  scroll.advance();
  EXPECT_EQ(view.at, 200);
  target = 600;
  frames();
  EXPECT_EQ(view.at, 600);
  // The longer way costs no extra time: in frames of 16 ms from 250 on, the first at or past 500
  // is 506.
  EXPECT_EQ(clock.elapsed() / 100, 5);
}

TEST_F(Scrolling, AChaseNearsItsTargetAndEndsWhenTheUserLeavesThePlayhead) {
  scroll.chase(to(100));
  // The clock stands still here, since a chase goes 18 percent of the rest with each call.
  scroll.advance();
  EXPECT_DOUBLE_EQ(view.at, 18);
  frames();
  EXPECT_EQ(view.at, 100);
  scroll.chase(to(5000));
  // Pausing alone stops nothing; the chase notices it at its next step and leaves the view where
  // it is.
  sync.pausePlaybackFollow();
  scroll.advance();
  EXPECT_FALSE(scroll.isMoving());
  EXPECT_EQ(view.at, 100);
}

TEST_F(Scrolling, NothingGoesPastTheEnds) {
  scroll.place(-50);
  EXPECT_EQ(view.at, 0);
  scroll.place(1e9);
  EXPECT_EQ(view.at, view.last);
}
