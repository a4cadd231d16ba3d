/*
 * Checks the timing snapshot on a recording from the fixture, and the band rule on bare values.
 * The first test goes on to a neighbour by the index that the snapshot gave; the second needs no
 * recording.
 */
#include "app/state/editing/text/word_timing.h"

#include "app/state/editing/open_recording.h"

namespace {

struct Timing : TenWordRecording {
  std::optional<FixWordTimingSnapshot> of(quint64 index) {
    return resultOf(editing->wordTiming().loadFixWordTimingSnapshot(me(), index));
  }
};

TEST_F(Timing, ShowsAWordBetweenItsNeighbours) {
  // Sought by its text, as silences take up indices too.
  quint64 w1 = 0;
  while (state().transcript[quint32(w1)].text() != u"w1") ++w1;
  const auto word = of(w1);
  ASSERT_TRUE(word);
  EXPECT_EQ(word->startMs, 400);
  EXPECT_EQ(word->endMs, 700);
  EXPECT_TRUE(word->canRecalibrate);
  ASSERT_TRUE(word->prev && word->next);
  EXPECT_EQ(word->prev->text, "w0");
  EXPECT_EQ(word->next->startMs, 800);
  EXPECT_EQ(word->nextStateIndex, word->next->stateIndex);

  // Nothing stands before the first word, so even the index to step to is empty.
  const auto first = of(word->prev->stateIndex);
  EXPECT_FALSE(first->prev || first->prevStateIndex);
  EXPECT_FALSE(of(w1 + 1)) << "a silence";
  // One past the last index is refused, not read.
  EXPECT_FALSE(of(state().transcript.size()));
}

TEST(WordTimingBands, HoldNeighboursOfTheSameSoundThatAreNear) {
  const OrvoUnitInfo word{.start = 10, .end = 11, .audioFileId = "a"};
  // Pairs on either side of each limit: a start of 14 leaves a gap of 3 s and counts, 14.001
  // doesn't; 10.96 overlaps by 0.04 s and counts, 10.94 by 0.06 s and doesn't.
  struct {
    double start, end;
    const char* audio;
    BandSide side;
    bool isEligible;
  } cases[] = {{10.96, 12, "a", BandSide::Next, true}, {10.94, 12, "a", BandSide::Next, false},
               {14, 15, "a", BandSide::Next, true},    {14.001, 15, "a", BandSide::Next, false},
               {11, 12, "b", BandSide::Next, false},   {6, 7, "a", BandSide::Prev, true},
               {6, 6.999, "a", BandSide::Prev, false}, {NAN, NAN, "a", BandSide::Prev, false}};
  for (const auto& [start, end, audio, side, isEligible] : cases)
    EXPECT_EQ(isBandEligible({.start = start, .end = end, .audioFileId = audio}, side, word), isEligible)
        << start << " to " << end;
}

}  // namespace
