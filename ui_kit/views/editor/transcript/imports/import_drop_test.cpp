/*
 * Checks ImportDrop on small transcripts that a TranscriptFlow with the default style lays out:
 * drops between words, drops between segments, and the scroll step near the edges.
 */
#include "ui_kit/views/editor/transcript/imports/import_drop.h"

#include <gtest/gtest.h>

#include "ui_kit/views/editor/model/testing/words.h"

TEST(ImportDrop, LandsBetweenTheTwoWordsAtWhichItIsHeld) {
  TranscriptFlow flow{TranscriptFlow::Style{}};
  flow.setTranscript(transcriptOf("ann: one -two- three bob: four"));
  ImportDrop drop(flow);
  const auto indexBeside = [&](int word, double side) {
    const QRectF place = flow.wordRect(word);
    // A quarter of the width off the centre lies well inside the word's left or right half, which
    // decides between the gap before it and the one behind.
    return drop.placementAt({place.center().x() + side * place.width() / 4, place.center().y()})->stateIndex;
  };
  EXPECT_EQ(indexBeside(0, -1), 0);
  EXPECT_EQ(indexBeside(0, 1), 2);  // Behind what is to be deleted there.
  EXPECT_EQ(indexBeside(2, 1), 3);
  EXPECT_EQ(indexBeside(3, 1), 4);
}

TEST(ImportDrop, LandsBetweenTheSegmentsWhenItIsHeldBesideTheText) {
  TranscriptFlow flow{TranscriptFlow::Style{}};
  flow.setTranscript(transcriptOf("ann: one two bob: three"));
  ImportDrop drop(flow);
  const double gap = flow.segment(0).bottom + flow.style().gap / 2;
  const struct {
    double y;
    // x is -20 here, left of the text, so only the height counts. Both points 5 away from the
    // middle of the gap choose the same boundary, behind two words.
    qint64 stateIndex;
  } cases[] = {{-10, 0}, {1, 0}, {gap - 5, 2}, {gap + 5, 2}, {flow.height(), 3}};
  for (const auto& [y, stateIndex] : cases) {
    const auto placement = drop.placementAt({-20, y});
    ASSERT_TRUE(placement);
    EXPECT_GT(placement->mark.width(), placement->mark.height());
    EXPECT_EQ(placement->stateIndex, stateIndex) << y;
  }
  flow.setTranscript(ShownTranscript());
  EXPECT_FALSE(drop.placementAt({0, 0}));
}

TEST(ImportDrop, ScrollsFasterNearerToTheEdges) {
  const struct {
    double y, step;
  } cases[] = {{-10, -12}, {40, -6}, {300, 0}, {440, 0}, {450, 4.5}, {500, 12}, {700, 12}};
  // At 40, halfway into the upper zone of 80, the step is half of 12; beyond either edge it stays
  // at 12.
  for (const auto& [y, step] : cases) EXPECT_DOUBLE_EQ(ImportDrop::scrollStep(y, 600), step) << y;
}
