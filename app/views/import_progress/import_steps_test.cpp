/*
 * Checks which states the four steps take for a given status, and which error texts mark a file as
 * unsupported.
 */
#include "app/views/import_progress/import_steps.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

TEST(ImportSteps, FollowTheStatus) {
  // Each letter of `states` stands for one step, in order: "ccep" means that two steps are
  // completed, the third has failed and the last is pending.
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
    const RecordingImportProgress progress = ImportSteps::of({.status = status});
    QString shown;
    // The state's number picks its letter, so 0 to 3 must stay pending, active, completed and
    // error in that order.
    for (const int state : progress.states()) shown += "pace"[state];
    EXPECT_EQ(shown, states) << codeOf(status);
    EXPECT_EQ(progress.failed, failed) << codeOf(status);
  }
}

TEST(ImportSteps, KnowAFileThatIsNoUseTryingAgain) {
  // The status is the same for each text, so only the wording of the error decides.
  const auto isUnsupported = [](const QString& error) {
    return ImportSteps::of({.status = RecordingStatus::UploadFailed, .processingError = error}).unsupported;
  };
  EXPECT_TRUE(isUnsupported("UNSUPPORTED codec"));
  EXPECT_TRUE(isUnsupported("not a WAV format"));
  EXPECT_FALSE(isUnsupported("the connection was lost"));
}
