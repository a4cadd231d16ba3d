/*
 * Moves a test clock by hand and checks the state that BusyMarks published last.
 */
#include "app/state/editing/session/busy_marks.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {

struct Busy : testing::Test {
  TestClock clock;
  BusyState shown;
  // Optional, so that a test can destroy it before its marks.
  std::optional<BusyMarks> marks{std::in_place, clock, [this](const BusyState& busy) { shown = busy; }};
};

TEST_F(Busy, LastsUntilTheLastOneIsDoneAndShowsACorrectionBeforeWhatIsBrief) {
  BusyMark correction = marks->mark(BusyReason::applyingCorrection);
  EXPECT_FALSE(shown.isBusy) << "one edits on";
  BusyMark paste = marks->mark(BusyReason::pasting);
  EXPECT_EQ(shown.busyReason, BusyReason::applyingCorrection);
  paste.setProgress(0.5);
  EXPECT_EQ(marks->progress().value(), std::nullopt) << "the other's";
  EXPECT_TRUE(shown.isBusy);
  // The paste is now 300 ms old and so goes before the correction.
  clock.advance(300ms);
  EXPECT_EQ(shown.busyReason, BusyReason::pasting) << "what one waits for";

  correction.end();
  EXPECT_EQ(shown.busyReason, BusyReason::pasting);
  EXPECT_EQ(marks->progress().value(), 0.5);
  paste.end();
  EXPECT_EQ(shown, BusyState());
}

TEST_F(Busy, IsWorthANoticeOnlyAfter300Milliseconds) {
  BusyMark brief = marks->mark(BusyReason::pasting);
  clock.advance(299ms);
  EXPECT_FALSE(shown.showBusyOverlay);
  // The last mark ends, which drops the timer at 299 ms; the next mark counts from 0.
  brief.end();
  const BusyMark first = marks->mark(BusyReason::pasting);
  clock.advance(200ms);
  const BusyMark second = marks->mark(BusyReason::applyingEdits);
  // 200 + 100 = 300 ms since the first mark, though the second is only 100 ms old.
  clock.advance(100ms);
  EXPECT_TRUE(shown.showBusyOverlay) << "it counts from the first mark";
  EXPECT_EQ(shown.busyReason, BusyReason::applyingEdits);
}

TEST_F(Busy, AMarkMayOutliveTheEditor) {
  const BusyMark mark = marks->mark(BusyReason::pasting);
  marks.reset();
  // Must return without touching the owner, and so must the mark's destructor after it.
  mark.setProgress(1);
}

}  // namespace
