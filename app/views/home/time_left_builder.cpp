/*
 * Turns progress or a usual duration into a time left, recalculated by a timer each second.
 * Setters may come before the component is complete; without a timer they just store, and restart
 * then begins the estimate. A signal goes out when the result differs from the last one.
 */
#include "app/views/home/time_left_builder.h"

#include <algorithm>

#include "app/l10n/app_localizations.h"

using namespace std::chrono_literals;
using Duration = TimeLeftEstimator::Duration;

TimeLeftBuilder::TimeLeftBuilder(QObject* parent, Clock& clock) : QObject(parent), clock_(clock) {}

void TimeLeftBuilder::setRestartKey(const QString& key) {
  if (key == std::exchange(restartKey_, key)) return;
  if (timer_) restart();
  Q_EMIT inputsChanged();
}

void TimeLeftBuilder::setProgress(double progress) {
  // NaN never equals itself, so two of them are compared apart; otherwise each repeat would count
  // as a change.
  if (progress == progress_ || (std::isnan(progress) && std::isnan(progress_))) return;
  progress_ = progress;
  if (timer_) noteFirstProgress();
  Q_EMIT inputsChanged();
}

void TimeLeftBuilder::restart() {
  estimator_ = {};
  firstSeen_ = clock_.now();
  firstProgress_.reset();
  timer_ = clock_.every(1s, [this] { estimate(); });
  // The other inputs of the new step are set in the same go.
  QMetaObject::invokeMethod(this, [this] { estimate(); }, Qt::QueuedConnection);
}

void TimeLeftBuilder::noteFirstProgress() {
  // Needed just where no start time is given: progress made before the first look says nothing
  // about speed.
  if (std::isnan(progress_) || startedAt_.isValid() || firstProgress_) return;
  firstProgress_ = std::clamp(progress_, 0.0, 1.0);
  firstSeen_ = clock_.now();
}

void TimeLeftBuilder::estimate() {
  const auto left = now();
  if (left == std::exchange(left_, left)) return;
  Q_EMIT estimated();
}

std::optional<Duration> TimeLeftBuilder::now() {
  noteFirstProgress();
  const QDateTime start = startedAt_.isValid() ? startedAt_ : firstSeen_;
  // A start that lies ahead of this clock counts as no time elapsed.
  const Duration elapsed(std::max<qint64>(0, start.msecsTo(clock_.now())));
  if (std::isnan(progress_)) {
    if (expected_ <= 0) return std::nullopt;
    return TimeLeftEstimator::against(elapsed, Duration(std::llround(expected_ * 1000)));
  }
  // First seen at 0.4 and now at 0.7, (0.7 - 0.4) / (1 - 0.4) is 0.5 of what was left. A base of 1
  // would divide by zero.
  const double base = startedAt_.isValid() ? 0 : firstProgress_.value_or(0);
  if (base >= 1) return std::nullopt;
  return estimator_.update(elapsed, std::clamp((progress_ - base) / (1 - base), 0.0, 1.0));
}

QString TimeLeftBuilder::timeLeftLabel(std::optional<Duration> left) {
  if (!left) return {};
  if (left->count() == 0) return QStringLiteral("Almost done");
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(*left).count();
  if (seconds < 60) return QStringLiteral("Less than a minute left");
  // Rounds up: 61 seconds are 2 minutes, and 3541 seconds are already a whole hour.
  const int minutes = int((seconds + 59) / 60);
  if (minutes < 60) return AppLocalizations::timeLeftMinutes(minutes);
  return minutes % 60 ? AppLocalizations::timeLeftHours(minutes / 60, minutes % 60)
                      : AppLocalizations::timeLeftWholeHours(minutes / 60);
}
