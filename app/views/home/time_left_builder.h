#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQmlParserStatus>
#include <cmath>

#include "app/l10n/time_left_estimator.h"
#include "core/clock.h"

/// Estimates once a second how long a step still takes: from its progress where there is one, else from the
/// time that such a step usually takes.
class TimeLeftBuilder : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  /// Another key begins a new estimate.
  Q_PROPERTY(QString restartKey MEMBER restartKey_ WRITE setRestartKey NOTIFY inputsChanged)
  /// From 0 to 1. Not a number where there is none.
  Q_PROPERTY(double progress MEMBER progress_ WRITE setProgress NOTIFY inputsChanged)
  /// Seconds. 0: unknown.
  Q_PROPERTY(double expected MEMBER expected_ NOTIFY inputsChanged)
  /// Invalid: the step began when this was first shown.
  Q_PROPERTY(QDateTime startedAt MEMBER startedAt_ NOTIFY inputsChanged)
  /// Empty without an estimate.
  Q_PROPERTY(QString label READ label NOTIFY estimated)
  /// There is an estimate, and the time isn't over.
  Q_PROPERTY(bool hasTimeLeft READ hasTimeLeft NOTIFY estimated)

 public:
  explicit TimeLeftBuilder(QObject* parent = nullptr, Clock& clock = SystemClock::instance());

  void setRestartKey(const QString& key);
  void setProgress(double progress);
  void classBegin() override {}
  void componentComplete() override { restart(); }

  QString label() const { return timeLeftLabel(left_); }
  bool hasTimeLeft() const { return left_ && left_->count() > 0; }
  /// "About 3 min left".
  static QString timeLeftLabel(std::optional<TimeLeftEstimator::Duration> left);

 Q_SIGNALS:
  void inputsChanged();
  void estimated();

 private:
  void restart();
  void noteFirstProgress();
  void estimate();
  std::optional<TimeLeftEstimator::Duration> now();

  Clock& clock_;
  QString restartKey_;
  double progress_ = NAN;
  double expected_ = 0;
  QDateTime startedAt_;

  TimeLeftEstimator estimator_;
  QDateTime firstSeen_;
  std::optional<double> firstProgress_;  ///< Only what comes after it tells the speed.
  std::optional<TimeLeftEstimator::Duration> left_;
  Clock::Timer timer_;
};
