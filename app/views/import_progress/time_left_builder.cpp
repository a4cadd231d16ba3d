/*
 * Keeps an estimate of the time left and renews it each second. setInputs() stores the figures
 * first, because restart() and noteFirstProgress() read them from inputs_. A new key drops what
 * was learned and estimates at once; otherwise the next tick picks the figures up.
 */
#include "app/views/import_progress/time_left_builder.h"

#include <algorithm>

#include "app/l10n/app_localizations.h"

using namespace std::chrono_literals;
using Duration = TimeLeftBuilder::Duration;

void TimeLeftBuilder::setInputs(Inputs inputs) {
  // The missing timer marks the first call, which must start the estimate whatever its key is.
  const bool isNew = !timer_ || inputs.restartKey != inputs_.restartKey;
  inputs_ = std::move(inputs);
  if (isNew) return restart();
  noteFirstProgress();
}

void TimeLeftBuilder::restart() {
  estimator_ = {};
  firstSeen_ = clock_.now();
  firstProgress_.reset();
  noteFirstProgress();
  estimate_ = estimateNow();
  timer_ = clock_.every(1s, [this] {
    estimate_ = estimateNow();
    ticked_();
  });
}

void TimeLeftBuilder::noteFirstProgress() {
  // Without a known start, the first figure becomes the base, once per key, and time counts from
  // then.
  if (!inputs_.progress || inputs_.startedAt.isValid() || firstProgress_) return;
  firstProgress_ = std::clamp(*inputs_.progress, 0.0, 1.0);
  firstSeen_ = clock_.now();
}

std::optional<Duration> TimeLeftBuilder::estimateNow() {
  const bool knowsStart = inputs_.startedAt.isValid();
  const QDateTime start = knowsStart ? inputs_.startedAt : firstSeen_;
  // A start that lies after this clock's time counts as no time passed.
  const Duration elapsed(std::max<qint64>(0, start.msecsTo(clock_.now())));
  std::optional<Duration> left;
  const double base = knowsStart ? 0 : firstProgress_.value_or(0);
  // From a base of 0.4, a progress of 0.46 is 0.06 of the remaining 0.6, so 0.1. A base of 1 would
  // divide by zero and gives no estimate.
  if (inputs_.progress && base < 1)
    left = estimator_.update(elapsed, std::clamp((*inputs_.progress - base) / (1 - base), 0.0, 1.0));
  else if (!inputs_.progress && inputs_.expected)
    left = TimeLeftEstimator::against(elapsed, *inputs_.expected);
  // What comes later tells nothing while a step takes longer than usual.
  const bool isOver = !inputs_.progress && left == Duration(0);
  return left && !isOver ? *left + inputs_.later : left;
}

QString TimeLeftBuilder::timeLeftLabel(std::optional<Duration> left) {
  if (!left) return {};
  if (left->count() == 0) return QStringLiteral("Almost done");
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(*left).count();
  if (seconds < 60) return QStringLiteral("Less than a minute left");
  // Rounds up: 61 s make 2 minutes, and 3601 s make 61, shown as an hour and a minute.
  const int minutes = int((seconds + 59) / 60);
  if (minutes < 60) return AppLocalizations::timeLeftMinutes(minutes);
  return minutes % 60 ? AppLocalizations::timeLeftHours(minutes / 60, minutes % 60)
                      : AppLocalizations::timeLeftWholeHours(minutes / 60);
}

QString TimeLeftBuilder::withTimeLeft(const QString& status, std::optional<Duration> left) {
  return left ? AppLocalizations::statusWithTimeLeft(status, timeLeftLabel(left)) : status;
}
