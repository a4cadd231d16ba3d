/*
 * Checks the arithmetic of TimingStrip with plain numbers: which window it shows around a word,
 * which neighbours it labels, how far a boundary may go, and what becomes of a neighbour when it
 * does. Times are milliseconds, and no clock or view is involved.
 */
#include "ui_kit/views/editor/word_timing/timing_strip.h"

#include <gtest/gtest.h>

namespace {

FixTimingWord word(int start, int end) {
  return {.text = "word", .start = Milliseconds(start), .end = Milliseconds(end)};
}
FixTimingNeighbor neighbor(int start, int end) {
  return {1, "beside", Milliseconds(start), Milliseconds(end)};
}

}  // namespace

TEST(TimingStrip, ShowsTheWordItsNeighboursAndItsRoomButNeverFarMore) {
  FixTimingWord alone = word(10'000, 10'400);
  // A word on its own gets 150 ms of room on both sides.
  EXPECT_EQ(TimingStrip(alone).window(), (TimingSpan{9'850, 10'550}));

  FixTimingWord first = word(1'000, 1'200);
  first.previous = neighbor(0, 990);
  EXPECT_EQ(TimingStrip(first).window().start, 0);

  FixTimingWord afterALongOne = word(10'000, 10'400);
  afterALongOne.previous = neighbor(5'000, 9'990);
  afterALongOne.maximumEnd = Milliseconds(20'000);
  // The neighbour begins at 5000 and the word may end at 20000, but the window reaches at most
  // 3000 ms past the usual 150: 10000 - 150 - 3000 = 6850.
  EXPECT_EQ(TimingStrip(afterALongOne).window(), (TimingSpan{6'850, 13'550}));
}

TEST(TimingStrip, ANeighbourCountsOnlyWhenItIsNear) {
  const struct {
    int end;
    // A gap of 3000 ms still counts and 3001 doesn't; an overlap of 50 ms counts and 51 doesn't.
    bool counts;
  } cases[] = {{7'000, true}, {6'999, false}, {10'050, true}, {10'051, false}};
  for (const auto& [end, counts] : cases) {
    FixTimingWord it = word(10'000, 10'400);
    it.previous = neighbor(end - 100, end);
    EXPECT_EQ(TimingStrip(it).labels({10'000, 10'400}).size(), counts ? 2u : 1u) << end;
  }
}

TEST(TimingStrip, ABoundaryStopsAtTheEngineTheNeighbourTheStripAndTheWordItself) {
  FixTimingWord it = word(1'000, 1'400);
  const TimingSpan target{1'000, 1'400};
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::Start, 0, target), 850);
  // The word keeps at least 10 ms, so its start stops at 1390 and its end at 1010.
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::Start, 2'000, target), 1'390);
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::End, 0, target), 1'010);
  it.previous = neighbor(700, 950);
  it.next = neighbor(1'500, 1'800);
  // A boundary may run over a whole neighbour, up to its far end, unless the word's own minimum or
  // maximum stops it sooner, as below.
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::Start, 0, target), 700);
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::End, 5'000, target), 1'800);
  it.minimumStart = Milliseconds(900);
  it.maximumEnd = Milliseconds(1'450);
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::Start, 0, target), 900);
  EXPECT_EQ(TimingStrip(it).clamp(TimingHandle::End, 5'000, target), 1'450);
}

TEST(TimingStrip, ANeighbourThatSharesTheBoundaryFollowsItAndAnotherOnlyGivesWay) {
  FixTimingWord it = word(1'000, 1'400);
  it.previous = neighbor(700, 990);
  it.next = neighbor(1'600, 1'800);
  it.minimumStart = Milliseconds(720);
  const TimingStrip strip(it);
  // The previous word ends 10 ms before this one, which counts as shared, so its end follows to
  // 1200. The next one begins 200 ms away and stays until it is reached.
  EXPECT_EQ(strip.previousSpan({1'200, 1'400}), (TimingSpan{700, 1'200}));
  EXPECT_EQ(strip.nextSpan({1'000, 1'500}), (TimingSpan{1'600, 1'800}));
  EXPECT_EQ(strip.nextSpan({1'000, 1'700}), (TimingSpan{1'700, 1'800}));
  EXPECT_EQ(strip.nextSpan({1'000, 1'800}), std::nullopt);
  // The swallowed neighbour has no span any more, yet its label remains, with an empty one.
  EXPECT_TRUE(strip.labels({1'000, 1'800})[1].span.isEmpty());
}
