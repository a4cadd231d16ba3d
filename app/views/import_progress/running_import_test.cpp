/*
 * Plays standings into a card on a test clock and checks its texts and percentages. The fixture
 * passes each standing straight to show(), so no watched recording or library is needed. Time
 * moves only through clock.advance(), which also runs the card's timers. That makes the second at
 * which a text changes exact.
 */
#include "app/views/import_progress/running_import.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {
struct RunningCard : testing::Test {
  TestClock clock;
  RunningImport card{nullptr, clock};

  /// A recording of an hour enters a step now.
  void enter(RecordingStatus status, int uploadPercent = 0) {
    // The step's start is the current test time, so each call also starts the step's elapsed time
    // anew.
    card.show({{.status = status, .uploadProgress = uploadPercent, .duration = 3600}, clock.now()});
  }
  QString says() const { return card.eyebrow() + ": " + card.title(); }
};
}  // namespace

TEST_F(RunningCard, NamesEachStepWithItsTimeAndCalmsWhenThatIsOver) {
  enter(RecordingStatus::Uploading);
  EXPECT_EQ(says(), "Step 1 of 4: Uploading");
  enter(RecordingStatus::Uploading, 100);
  EXPECT_EQ(says(), "Step 1 of 4: Waiting");
  enter(RecordingStatus::Transcoding);
  EXPECT_EQ(says(), "Step 2 of 4 · About 5 min left: Converting") << "with all that comes after it";
  // The usual time of converting an hour's recording still has a little left after 32 s and is
  // used up after 33 s. The later steps' time then vanishes from the text, too.
  clock.advance(32s);
  EXPECT_EQ(says(), "Step 2 of 4 · About 4 min left: Converting");
  clock.advance(1s);
  EXPECT_EQ(says(), "Step 2 of 4: Still processing");
  enter(RecordingStatus::Transcribing);
  EXPECT_EQ(says(), "Step 3 of 4 · About 4 min left: Transcribing");
}

TEST_F(RunningCard, TellsTheTimeThatIsLeftByWhatTheBackEndHasDone) {
  enter(RecordingStatus::Transcoding, 1);
  EXPECT_EQ(says(), "Step 2 of 4: Converting");
  // The start stays fixed while the figures come in, as it does for a step that is under way.
  const QDateTime start = clock.now();
  const auto hears = [&](int percent) {
    card.show(
        {{.status = RecordingStatus::Transcribing, .uploadProgress = percent, .duration = 3600}, start});
    clock.advance(1s);
  };
  // One percent does not count as progress for the estimate, however often it is told.
  for (int second = 0; second < 30; second++) hears(1);
  EXPECT_EQ(says(), "Step 3 of 4: Transcribing") << "it only prepares";
  for (int second = 1; second < 20; second++) hears(5 * second);
  EXPECT_EQ(says(), "Step 3 of 4 · Less than a minute left: Transcribing");
  // The last figure is 95 percent of the third step, so the target is 0.7375.
  EXPECT_NEAR(card.progress(), (2 + 0.95) / 4, 0.03);
}

TEST_F(RunningCard, SaysWhatItWaitsForAndNeverHowLong) {
  Recording recording{.status = RecordingStatus::Transcoding};
  card.show({recording, clock.now()});
  EXPECT_EQ(says(), "Step 2 of 4: Converting") << "nobody knows how long the recording is";
  recording.duration = 10;
  card.show({recording, clock.now()});
  EXPECT_EQ(says(), "Step 2 of 4 · Less than a minute left: Converting");
  // The status stays the same; the error text alone turns the step into a wait.
  recording.processingError = "The disk is full";
  card.show({recording, clock.now()});
  EXPECT_EQ(says(), "Step 2 of 4: Waiting for room");
  // A wait has no expected time, and reassures() is false during it, so neither text changes.
  clock.advance(100s);
  EXPECT_EQ(says(), "Step 2 of 4: Waiting for room");
  recording.status = RecordingStatus::Transcribing;
  recording.processingError.reset();
  card.show({recording, clock.now()});
  EXPECT_EQ(says(), "Step 3 of 4 · Less than a minute left: Transcribing");
}

TEST_F(RunningCard, CalmsOnceDuringAnUploadThatStandsStill) {
  enter(RecordingStatus::Uploading, 40);
  QStringList titles;
  // The titles are read 59, 60, 79, 80 and 280 s after the step began, on both sides of each
  // timer.
  for (const auto wait : {59s, 1s, 19s, 1s, 200s}) {
    clock.advance(wait);
    titles << card.title();
  }
  EXPECT_EQ(titles.join(", "), "Uploading, Still processing, Still processing, Uploading, Uploading");
}

TEST_F(RunningCard, CountsWhatThisProgramSendsBeforeTheBackEndTellsOfIt) {
  // The back end's own figure is still 0 here; the 40 of 100 bytes sent make 0.4 of the first step
  // and 0.1 of the whole.
  card.show({{.status = RecordingStatus::Pending, .duration = 3600},
             clock.now(),
             UploadBytes{.sentBytes = 40, .totalBytes = 100}});
  EXPECT_DOUBLE_EQ(card.progress(), 0.1);
  EXPECT_DOUBLE_EQ(card.activeProgress(), 0.4);
}

TEST_F(RunningCard, ItsPercentageClimbsSlowlyAndFallsAtOnce) {
  enter(RecordingStatus::Uploading, 40);
  EXPECT_DOUBLE_EQ(card.progress(), 0.1);
  EXPECT_DOUBLE_EQ(card.activeProgress(), 0.4);
  enter(RecordingStatus::Transcribing);
  // Ten ticks of 80 ms add 0.01 each to the 0.1 that was shown.
  clock.advance(800ms);
  EXPECT_NEAR(card.progress(), 0.2, 1e-9);
  clock.advance(10s);
  EXPECT_NEAR(card.progress(), 0.5, 0.02);
  clock.advance(95s);
  EXPECT_NEAR(card.progress(), 0.625, 0.01) << "half of the time that it usually takes";
  clock.advance(1000s);
  // The timed part stops at 0.95, which leaves the whole at (2 + 0.95) / 4 = 0.7375.
  EXPECT_LT(card.progress(), 0.75);
  // Going back a step puts the target at (1 + 0) / 4, below what is shown, so no tick is needed.
  enter(RecordingStatus::Transcoding);
  EXPECT_DOUBLE_EQ(card.progress(), 0.25);
}
