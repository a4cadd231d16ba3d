/*
 * Checks the wording at the limits between units, and the estimate through one sequence of updates
 * that share a baseline.
 */
#include "app/views/multitrack/panels/running_time.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

TEST(RunningTime, IsToldCoarselyWhenItIsLong) {
  // The pairs 57.4 and 58, and 3569 and 3570, lie on either side of a change of unit.
  const std::pair<double, QString> cases[] = {{9.9, "A few seconds left"},    {12, "About 10 s left"},
                                              {57.4, "About 55 s left"},      {58, "About 1 min left"},
                                              {3569, "About 59 min left"},    {3570, "About 1 h left"},
                                              {5000, "About 1 h 25 min left"}};
  for (const auto& [seconds, text] : cases) EXPECT_EQ(formatTimeLeft(seconds), text);
  EXPECT_EQ(formatElapsed(247), "4:07");
  EXPECT_EQ(formatElapsed(3729), "1:02:09");
}

TEST(RunningTime, IsEstimatedFromTheSpeedSinceTheJobWasFirstSeen) {
  TimeLeftEstimate estimate;
  const auto start = QDateTime::fromString("2026-03-05T12:00:00Z", Qt::ISODate);
  EXPECT_EQ(estimate.update("a", 0.1, start), "Estimating…");
  // Much progress, but less than 2 s since the baseline.
  EXPECT_EQ(estimate.update("a", 0.5, start.addMSecs(1900)), "Estimating…");
  // Enough time, but only 0.01 of progress.
  EXPECT_EQ(estimate.update("a", 0.11, start.addSecs(5)), "Estimating…");
  EXPECT_EQ(estimate.update("a", 0.5, start.addSecs(40)), "About 50 s left");
  // Less than the last fraction but still above the baseline of 0.1, so nothing restarts: 41 * 0.6
  // / 0.3 = 82 s, which rounds to 1 min.
  EXPECT_EQ(estimate.update("a", 0.4, start.addSecs(41)), "About 1 min left");
  // Below the baseline, so measuring restarts here.
  EXPECT_EQ(estimate.update("a", 0.05, start.addSecs(42)), "Estimating…");
  EXPECT_EQ(estimate.update("b", 0.5, start.addSecs(80)), "Estimating…");
}
