/*
 * Puts durations into words and estimates the time left of a job, from the progress since a stored
 * baseline.
 */
#include "app/views/multitrack/panels/running_time.h"

#include <cmath>

QString formatTimeLeft(double seconds) {
  if (seconds < 10) return QStringLiteral("A few seconds left");
  // 57.4 s rounds to 55 s; 58 s rounds to 60, which is no longer below the limit, and becomes 1
  // min.
  const int rounded = 5 * int(std::round(seconds / 5)), minutes = int(std::round(seconds / 60));
  if (rounded < 60) return QStringLiteral("About %1 s left").arg(rounded);
  if (minutes < 60) return QStringLiteral("About %1 min left").arg(minutes);
  // Steps of five minutes: 5000 / 300 rounds to 17, so 85 min, told as 1 h 25 min.
  const int coarse = 5 * int(std::round(seconds / 300));
  if (coarse % 60 == 0) return QStringLiteral("About %1 h left").arg(coarse / 60);
  return QStringLiteral("About %1 h %2 min left").arg(coarse / 60).arg(coarse % 60);
}

QString formatElapsed(qint64 seconds) {
  const auto twoDigits = [](qint64 number) { return QString::number(number).rightJustified(2, u'0'); };
  const QString last = u':' + twoDigits(seconds % 60);
  if (seconds < 3600) return QString::number(seconds / 60) + last;
  return QString::number(seconds / 3600) + u':' + twoDigits(seconds / 60 % 60) + last;
}

QString TimeLeftEstimate::update(const QString& key, double fraction, const QDateTime& now) {
  const QString unknown = QStringLiteral("Estimating…");
  // Another job, or progress that fell below the baseline, starts the measurement again.
  if (!baseline_ || baseline_->key != key || fraction < baseline_->fraction) {
    baseline_ = {key, fraction, now};
    return unknown;
  }
  const double done = fraction - baseline_->fraction, seconds = double(baseline_->time.msecsTo(now)) / 1000;
  // Too little to tell a speed from; this also keeps the division below away from zero.
  if (done < 0.02 || seconds < 2) return unknown;
  // From 0.1 to 0.5 in 40 s: 40 * 0.5 / 0.4 = 50 s left.
  return formatTimeLeft(seconds * (1 - fraction) / done);
}
