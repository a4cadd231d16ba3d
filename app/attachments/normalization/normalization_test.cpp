/*
 * Checks the arithmetic behind the progress fraction, the limits at which a job counts as hung,
 * and how the trace thins out repeated events. Times are plain milliseconds or come from a clock
 * moved by hand, so the limits can be met to the millisecond.
 */
#include <gtest/gtest.h>

#include "app/attachments/normalization/normalization_progress.h"
#include "app/attachments/normalization/normalization_trace.h"
#include "app/attachments/normalization/stall_watch.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(NormalizationProgress, ScanningIsAFifthOfTheWay) {
  const auto scanning = NormalizationPhase::scanning;
  const std::pair<NormalizationProgress, std::optional<double>> cases[] = {
      {{.fileIndex = 1, .fileCount = 2, .phase = scanning, .framesDone = 5, .framesTotal = 10}, 0.15},
      {{.fileIndex = 1, .fileCount = 2}, 0.6},
      {{.fileIndex = 2, .fileCount = 2, .framesDone = 20, .framesTotal = 10}, 1},
      {{.fileCount = 2, .isComplete = true}, 1},
      {{.isComplete = true}, std::nullopt},
  };
  for (const auto& [progress, fraction] : cases) {
    ASSERT_EQ(progress.fraction().has_value(), fraction.has_value());
    if (fraction) EXPECT_DOUBLE_EQ(*progress.fraction(), *fraction);
  }
}

TEST(StallWatch, AJobHangsWhenItStandsStillOrNeverEnds) {
  StallWatch silent(1000);
  // The watch began at 1000, so this look comes after 599.999 s, one millisecond short of the
  // limit.
  silent.look(600'999, std::nullopt);
  EXPECT_EQ(silent.reason(), "");
  silent.look(601'000, std::nullopt);
  EXPECT_EQ(silent.reason(), "never started within 600s");

  StallWatch stuck(0);
  EXPECT_TRUE(stuck.look(500'000, 0));
  // The same count again is no progress. 89.999 s of it are let pass, 91.5 s aren't, and are told
  // in whole seconds.
  EXPECT_FALSE(stuck.look(589'999, 0));
  EXPECT_EQ(stuck.reason(), "");
  stuck.look(591'500, 0);
  EXPECT_EQ(stuck.reason(), "no progress for 91s");

  StallWatch endless(0);
  // Each look brings a new frame, so only the total time can end this one: 120 * 60'000 =
  // 7'200'000.
  for (int i = 0; i < 120; i++) endless.look(i * 60'000, i);
  EXPECT_EQ(endless.reason(), "");
  endless.look(7'200'000, 120);
  EXPECT_EQ(endless.reason(), "exceeded the 120m ceiling for a single file");
}

TEST(NormalizationTrace, ALongRunAndRepeatedRefusalsTakeLittleRoom) {
  TestClock clock;
  NormalizationTrace trace(clock);
  for (int i = 0; i < 41; i++) {
    trace.record("r", "job.progress");
    clock.advance(1s);
  }
  // Recorded at 0 to 40 s, kept at 0, 10, 20, 30 and 40.
  EXPECT_EQ(trace.tail().size(), 5);
  for (int i = 0; i < 20; i++) trace.record("r", "run.skip", {{"reason", "resetting"}});
  trace.record("other", "run.start");
  trace.record("r", "run.start", {{"gen", 1}});
  const Json tail = trace.tail();
  ASSERT_EQ(tail.size(), 8);
  EXPECT_EQ(tail[5]["reason"], "resetting");
  EXPECT_FALSE(tail[6].contains("afterRepeatedSkips"));
  // The first of the 20 skips was kept. The other 19 are told with this recording's next event,
  // not with that of "other".
  EXPECT_EQ(tail[7]["afterRepeatedSkips"], 19);
  EXPECT_EQ(tail[7]["gen"], 1);
  for (int i = 0; i < 400; i++) trace.record("r", "run.start", {{"gen", i}});
  EXPECT_EQ(trace.tail().size(), 40);
  EXPECT_EQ(trace.tail()[39]["gen"], 399);
}
