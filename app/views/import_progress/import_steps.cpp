/*
 * Translates a recording's status, upload progress and error text into what the import page shows:
 * four steps with texts and states, and flags for failure, retry and waiting. The flags are worked
 * out first, since the texts and states of the steps depend on them. Nothing is kept between
 * calls, so the same recording gives the same result. Usual durations are worked out apart from
 * that, from the recording's length.
 */
#include "app/views/import_progress/import_steps.h"

#include <algorithm>
#include <cmath>

#include "app/l10n/app_localizations.h"
#include "core/files/disk_full.h"

namespace {
struct Texts {
  const char* name;
  const char* hint;
  const char* description;
  const char* errorDescription;
};
// The index is the step's number as importStepOf gives it, so the order matters.
constexpr Texts kSteps[] = {
    {"Uploading", "Sending your audio to Tambrel Studio", "Uploading your audio file to begin processing.",
     "We couldn’t import the file. Please try again."},
    {"Converting", "Preparing a supported format",
     "Converting your audio into a supported format for processing.",
     "An error occurred while converting your audio file. Please try again."},
    {"Transcribing", "Turning speech into editable text", "Transcribing your audio file.",
     "An error occurred while transcribing your audio file. Please try again."},
    {"Summarising", "Writing the overview and highlights", "Generating a summary of your audio.",
     "An error occurred while summarising your audio. Please try again."},
};

/// The file has arrived, and others are processed before it.
constexpr Texts kWaiting = {"Waiting", "Your file has arrived, and others are processed before it",
                            "Your file has arrived. It is processed as soon as those before it are done.",
                            kSteps[0].errorDescription};

/// In whatever step the back end's disk is full.
constexpr Texts kWaitingForRoom = {
    "Waiting for room", "The disk is full where your file is processed",
    "The disk is full where your file is processed. It goes on as soon as there is room.",
    kSteps[0].errorDescription};

bool hasFailed(RecordingStatus status) {
  return status == RecordingStatus::UploadFailed || status == RecordingStatus::TranscodingFailed ||
         status == RecordingStatus::TranscribingFailed || status == RecordingStatus::Error;
}

// Goes by the wording of the error. One of the listed phrases is enough; otherwise "format" must
// come with mp3, wav or audio. "Bad WAV format" matches, "audio upload timed out" doesn't. The
// text is lowercased, so the phrases must be lowercase, too.
bool looksLikeUnsupportedFormat(const QString& error) {
  const auto says = [text = error.toLower()](const char* words) {
    return text.contains(QLatin1String(words));
  };
  for (const char* words :
       {"unsupported", "invalid audio format", "invalid file format", "unrecognized", "file extension"})
    if (says(words)) return true;
  return says("format") && (says("mp3") || says("wav") || says("audio"));
}
}  // namespace

QList<int> RecordingImportProgress::states() const {
  QList<int> all;
  for (const ImportStep& each : steps) all << each.state;
  return all;
}

// Steps count from 0 inside and from 1 for people: step 2 is shown as the third of 4.
QString RecordingImportProgress::stepOfTotal() const {
  return AppLocalizations::importStepOfTotal(step + 1, int(steps.size()));
}

RecordingImportProgress ImportSteps::of(const Recording& recording) {
  RecordingImportProgress progress;
  progress.step = importStepOf(recording.status);
  progress.failed = hasFailed(recording.status);
  const QString error = recording.processingError.value_or(QString());
  // A full disk is no failure: the step stays active and changes its texts.
  progress.waitsForRoom = !progress.failed && recording.status != RecordingStatus::Ready &&
                          error.contains(QLatin1String(kDiskFull));
  // An error text counts even while the status is not a failed one, unless it is the full disk.
  progress.hasProcessingError = progress.failed || !(error.isEmpty() || progress.waitsForRoom);
  progress.isUploadPhase =
      recording.status == RecordingStatus::Pending || recording.status == RecordingStatus::Uploading;
  progress.unsupported =
      recording.status == RecordingStatus::UploadFailed && looksLikeUnsupportedFormat(error);
  // The same file would be refused again, so an unsupported format offers no retry.
  progress.canRetry = recording.status == RecordingStatus::UploadFailed && !progress.unsupported;
  for (int i = 0; i < 4; i++) {
    // The upload has reached 100 while the status still says Pending or Uploading.
    const bool isWaiting = i == 0 && progress.isUploadPhase && recording.uploadProgress >= 100;
    // A ready recording has no current step, so its steps up to progress.step become completed
    // below.
    const bool isCurrent = i == progress.step && recording.status != RecordingStatus::Ready;
    // The full disk goes before waiting when both apply to the first step.
    const Texts& texts = isCurrent && progress.waitsForRoom ? kWaitingForRoom
                         : isWaiting                        ? kWaiting
                                                            : kSteps[i];
    int state = PipelineStepState::Pending;
    // With an unsupported format no step is marked, not even as failed; they all stay pending.
    if (!progress.unsupported) {
      if (isCurrent)
        state = progress.failed ? PipelineStepState::Error : PipelineStepState::Active;
      else if (i <= progress.step)
        state = PipelineStepState::Completed;
    }
    progress.steps << ImportStep{texts.name, texts.hint, texts.description, texts.errorDescription, state};
  }
  return progress;
}

// A share of the recording's length plus a fixed part. For an hour, 3600 s, step 1 takes 18 + 15 =
// 33 s, step 2 takes 180 + 30 = 210 s and step 3 takes 18 + 10 = 28 s. The upload, step 0, has no
// usual time, as have numbers outside the steps.
std::optional<std::chrono::seconds> ImportSteps::expectedStepDuration(int step, double recordingSeconds) {
  const auto usual = [=](double perSecond, double least) {
    return std::chrono::seconds(std::llround(perSecond * recordingSeconds + least));
  };
  switch (step) {
    case 1:
      return usual(0.005, 15);
    case 2:
      return usual(0.05, 30);
    case 3:
      return usual(0.005, 10);
    default:
      return std::nullopt;
  }
}
