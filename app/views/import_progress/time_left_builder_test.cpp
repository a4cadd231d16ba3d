/*
 * Feeds figures to a TimeLeftBuilder on a test clock and compares the labels made from its
 * estimates.
 */
#include "app/views/import_progress/time_left_builder.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {
struct TimeLeft : testing::Test {
  TestClock clock;
  TimeLeftBuilder left{clock, [] {}};

  QString label() const { return TimeLeftBuilder::timeLeftLabel(left.estimate()); }
};
}  // namespace

TEST_F(TimeLeft, OfAnUploadCountsFromTheFirstFigureThatWasSeen) {
  left.setInputs({.progress = 0.4});
  clock.advance(9s);
  // The key is unchanged, so the label stays empty until the tick at 10 s. Then 90 s are left,
  // rounded up to 2 minutes.
  left.setInputs({.progress = 0.46});
  EXPECT_EQ(label(), "");
  clock.advance(1s);
  // A tenth of the remaining six tenths took ten seconds.
  EXPECT_EQ(label(), "About 2 min left");
  // Under the new key 0.46 is itself the base, and nothing has come after it to tell a speed.
  left.setInputs({.restartKey = "next step", .progress = 0.46});
  EXPECT_EQ(label(), "");
}

TEST_F(TimeLeft, OfOtherStepsCountsDownFromWhatIsUsual) {
  left.setInputs({.expected = 90s, .startedAt = clock.now()});
  EXPECT_EQ(label(), "About 2 min left");
  clock.advance(31s);
  EXPECT_EQ(label(), "Less than a minute left");
  clock.advance(59s);
  EXPECT_EQ(label(), "Almost done");
  // Well past the expected time there is no estimate at all, where just at its end there was zero.
  clock.advance(60s);
  EXPECT_EQ(label(), "");
}

TEST_F(TimeLeft, OfALongStepIsNotThatOfTheNextOnes) {
  // At first 90 + 40 = 130 s are left, and after 89 s still 1 + 40 = 41. At 90 s the 40 are no
  // longer added.
  left.setInputs({.expected = 90s, .startedAt = clock.now(), .later = 40s});
  EXPECT_EQ(label(), "About 3 min left");
  clock.advance(89s);
  EXPECT_EQ(label(), "Less than a minute left");
  clock.advance(1s);
  EXPECT_EQ(left.estimate(), 0s);
}

TEST_F(TimeLeft, IsRoundedUpToMinutes) {
  const std::pair<std::chrono::seconds, const char*> cases[] = {
      {60s, "About 1 min left"}, {3600s, "About 1 hr left"}, {3601s, "About 1 hr 1 min left"}};
  for (const auto& [time, text] : cases) EXPECT_EQ(TimeLeftBuilder::timeLeftLabel(time), text);
}
