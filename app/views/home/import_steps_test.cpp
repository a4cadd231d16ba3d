/*
 * Checks how a recording's status becomes the four steps of an import, and how TimeLeftBuilder
 * words the time that is left. The test clock moves only when a test advances it, so each label
 * belongs to an exact second.
 */
#include "app/views/home/import_steps.h"

#include <gtest/gtest.h>

#include "app/views/home/time_left_builder.h"
#include "testing/print_text.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(ImportSteps, FollowTheStatus) {
  const struct {
    RecordingStatus status;
    const char* states;  // Pending, active, completed, error
    bool failed;
  } cases[] = {
      {RecordingStatus::Pending, "appp", false},
      {RecordingStatus::Uploading, "appp", false},
      {RecordingStatus::UploadFailed, "eppp", true},
      {RecordingStatus::Transcoding, "capp", false},
      {RecordingStatus::TranscodingComplete, "ccap", false},
      {RecordingStatus::TranscribingFailed, "ccep", true},
      {RecordingStatus::Packaging, "ccca", false},
      {RecordingStatus::Ready, "cccc", false},
      {RecordingStatus::Error, "ccce", true},
  };
  for (const auto& [status, states, failed] : cases) {
    const ImportProgress progress = ImportSteps::of({.status = status});
    QString shown;
    // Each state is a number from 0 to 3 that picks a letter of "pace": Pending gives 1, 0, 0, 0
    // and so "appp".
    for (const int state : progress.states()) shown += "pace"[state];
    EXPECT_EQ(shown, states) << codeOf(status);
    EXPECT_EQ(progress.failed, failed) << codeOf(status);
  }
}

TEST(ImportSteps, KnowAFileThatIsNoUseTryingAgain) {
  const auto isUnsupported = [](const QString& error) {
    return ImportSteps::of({.status = RecordingStatus::UploadFailed, .processingError = error}).unsupported;
  };
  EXPECT_TRUE(isUnsupported("UNSUPPORTED codec"));
  EXPECT_TRUE(isUnsupported("not a WAV format"));
  EXPECT_FALSE(isUnsupported("the connection was lost"));
}

TEST(TimeLeft, OfAnUploadCountsFromTheFirstFigureThatWasSeen) {
  TestClock clock;
  TimeLeftBuilder left(nullptr, clock);
  left.setProgress(0.4);
  left.componentComplete();
  clock.advance(9s);
  left.setProgress(0.46);
  // Progress has moved by 0.06, but nine seconds are too few for an estimate. At ten seconds a
  // tenth is done, so 90 seconds are left: one and a half minutes, shown as 2.
  EXPECT_EQ(left.label(), "");
  clock.advance(1s);
  // A tenth of the remaining six tenths took ten seconds.
  EXPECT_EQ(left.label(), "About 2 min left");
  // A new key drops the first figure, so measuring starts over and there is no estimate yet.
  left.setRestartKey("next step");
  clock.advance(1s);
  EXPECT_EQ(left.label(), "");
}

TEST(TimeLeft, OfOtherStepsCountsDownFromWhatIsUsual) {
  TestClock clock;
  TimeLeftBuilder left(nullptr, clock);
  left.setProperty("expected", 90);
  left.setProperty("startedAt", clock.now());
  left.componentComplete();
  // Of the 90 seconds 89 are left here, then 59, then 0. At 60 seconds past the expected end the
  // label is gone.
  clock.advance(1s);
  EXPECT_EQ(left.label(), "About 2 min left");
  clock.advance(30s);
  EXPECT_EQ(left.label(), "Less than a minute left");
  clock.advance(59s);
  EXPECT_EQ(left.label(), "Almost done");
  EXPECT_FALSE(left.hasTimeLeft());
  clock.advance(60s);
  EXPECT_EQ(left.label(), "");
}
