/*
 * Turns each standing of a watched recording into the texts and percentages of a card. Data comes
 * in through show(), which derives the steps, then the measured part or the expected time of the
 * current one, hands these to timeLeft_ and moves the percentage. The getters compute their
 * answers from that state, and changed() asks for them to be read again. Between standings the
 * clock drives the card: timeLeft_ ticks each second, two timers switch the calming word on and
 * off, and climb_ moves shown_ towards target_.
 */
#include "app/views/import_progress/running_import.h"

#include <algorithm>
#include <cmath>

#include "app/l10n/app_localizations.h"
#include "app/l10n/byte_format.h"

using namespace std::chrono_literals;

namespace {
constexpr auto kLongAfter = 60s;
constexpr auto kReassuresFor = 20s;
constexpr auto kClimbTick = 80ms;
constexpr double kClimbPerTick = 0.01;
constexpr double kMostExpected = 0.95;  // Of a step that may take longer than usual.
}  // namespace

RunningImport::RunningImport(QObject* parent, Clock& clock)
    : QObject(parent), clock_(clock), timeLeft_(clock, [this] {
        // Without a measured part, the target depends on the time that has passed, so it must be
        // set anew with each second's estimate.
        climb();
        Q_EMIT changed();
      }) {}

void RunningImport::setWatched(WatchedRecording* watched) {
  if (watched_) watched_->disconnect(this);
  watched_ = watched;
  if (!watched) return;
  connect(watched, &WatchedRecording::standingChanged, this, [this] { show(watched_->standing()); });
  show(watched->standing());
}

void RunningImport::show(const ImportStanding& standing) {
  const Recording& recording = standing.recording;
  const RecordingImportProgress before = std::exchange(steps_, ImportSteps::of(recording));
  // No steps have been derived before the first standing, so an empty list marks it.
  const bool isFirst = before.steps.isEmpty();
  upload_ = standing.upload;
  if (isFirst || steps_.step != before.step) awaitLongStep();

  const double told = double(recording.uploadProgress) / 100;
  // An upload is measured even at 0 or 1. In the other steps those two values measure nothing, and
  // the expected time is used instead.
  measured_.reset();
  if (steps_.isUploadPhase)
    measured_ = std::clamp(upload_ ? upload_->fraction() : told, 0.0, 1.0);
  else if (told > 0 && told < 1)
    measured_ = told;
  stepStartedAt_ = standing.stepStartedAt;
  expected_.reset();
  // What the step was expected to take no longer holds while it waits.
  TimeLeftBuilder::Inputs inputs{
      .restartKey =
          QStringLiteral("%1 %2 %3").arg(recording.id).arg(steps_.step).arg(int(steps_.waitsForRoom))};
  // When the length becomes known within a step, the new key forces an estimate at once. Under the
  // old key expected_ would be set while the estimate stayed empty until the next tick, and
  // reassures() would show the calming word.
  if (recording.duration) inputs.restartKey += QStringLiteral(" long");
  // Without the recording's length nobody knows how long it takes.
  if (recording.duration && !steps_.waitsForRoom && (steps_.isUploadPhase || !measured_)) {
    expected_ = ImportSteps::expectedStepDuration(steps_.step, *recording.duration);
    // Only the upload has no expected duration, and this loop starts after the current step, so
    // the optional it reads has a value.
    for (int step = steps_.step + 1; step < steps_.steps.size(); ++step)
      inputs.later += *ImportSteps::expectedStepDuration(step, *recording.duration);
  }
  if (!measured_) {
    inputs.expected = expected_;
    inputs.startedAt = stepStartedAt_;
  } else if (*measured_ < 1 && (steps_.isUploadPhase || recording.uploadProgress > 1)) {
    // Nobody knows how long its turn will take, nor how long a step prepares: the first figure says only
    // that.
    inputs.progress = measured_;
  }
  timeLeft_.setInputs(inputs);

  // A card opened in the middle of an import starts where that stands, without climbing from 0.
  if (isFirst) shown_ = (steps_.step + partOfStep()) / 4;
  climb();
  Q_EMIT changed();
}

/// From 0 to 1. What this program sends counts before the back end has told that it comes.
double RunningImport::partOfStep() const {
  if (measured_) return *measured_;
  if (!expected_ || !stepStartedAt_.isValid()) return 0;
  const double elapsed = double(stepStartedAt_.msecsTo(clock_.now())) / 1000;
  // With 600 s expected, 150 s give 0.25. The cap keeps a step that is only timed from looking
  // finished.
  return std::clamp(elapsed / double(expected_->count()), 0.0, kMostExpected);
}

void RunningImport::awaitLongStep() {
  takesLong_ = false;
  const auto turn = [this](bool takesLong) {
    takesLong_ = takesLong;
    Q_EMIT changed();
  };
  // The calming word shows from 60 s to 80 s after the step began here. A new step replaces both
  // timers.
  longFrom_ = clock_.startTimer(kLongAfter, [turn] { turn(true); });
  longUntil_ = clock_.startTimer(kLongAfter + kReassuresFor, [turn] { turn(false); });
}

void RunningImport::climb() {
  if (steps_.waitsForRoom) return;
  // Each step is a quarter of the whole: step 1 at 0.4 gives (1 + 0.4) / 4 = 0.35.
  target_ = (steps_.step + partOfStep()) / 4;
  if (target_ <= shown_) {
    shown_ = target_;
    return climb_.reset();
  }
  // A climb under way reads target_ at each tick, so it follows a new target without a second
  // timer.
  if (climb_) return;
  climb_ = clock_.every(kClimbTick, [this] {
    // The minimum lands exactly on target_, which lets the comparison below end the climb. A whole
    // step takes 25 ticks, or 2 s.
    shown_ = std::min(target_, shown_ + kClimbPerTick);
    Q_EMIT changed();
    if (shown_ == target_) climb_.reset();
  });
}

bool RunningImport::reassures() const {
  const bool hasTimeLeft = timeLeft_.estimate().value_or(0s) > 0s;
  // An expected time that has run out calms at once. A step without one calms only while
  // takesLong_ is set.
  return !hasTimeLeft && !steps_.waitsForRoom && (takesLong_ || expected_.has_value());
}

QString RunningImport::eyebrow() const {
  // "Almost done" would contradict the calming word.
  return TimeLeftBuilder::withTimeLeft(steps_.stepOfTotal(),
                                       reassures() ? std::nullopt : timeLeft_.estimate());
}

QString RunningImport::title() const {
  return reassures() ? QStringLiteral("Still processing") : steps_.current().name;
}

QString RunningImport::description() const {
  if (!reassures()) return steps_.current().description;
  return QStringLiteral(
      "This is taking a little longer than usual. Hang tight, we’re still working on it, and your file is "
      "safe.");
}

double RunningImport::activeProgress() const {
  // Follows the climbing figure, so that both percentages agree. While shown_ is still in an
  // earlier step, the result is clamped to 0.
  return measured_ ? std::clamp(4 * shown_ - steps_.step, 0.0, 1.0) : NAN;
}

QString RunningImport::bytesText() const {
  return upload_ ? ByteFormat::formatBytePair(upload_->sentBytes, upload_->totalBytes) : QString();
}

QString RunningImport::speedText() const {
  if (!upload_ || !upload_->bytesPerSecond) return {};
  return AppLocalizations::transferSpeed(ByteFormat::formatBytes(std::llround(*upload_->bytesPerSecond)));
}
