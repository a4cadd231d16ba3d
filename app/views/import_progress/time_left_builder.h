#pragma once

#include <optional>

#include "app/l10n/time_left_estimator.h"
#include "core/waiting/clock.h"

/// Estimates once a second how long a step still takes: from its progress where there is one, else from the
/// time that such a step usually takes.
class TimeLeftBuilder {
 public:
  using Duration = TimeLeftEstimator::Duration;
  struct Inputs {
    QString restartKey = {};              ///< Another key begins a new estimate.
    std::optional<double> progress = {};  ///< From 0 to 1.
    std::optional<Duration> expected = {};
    QDateTime startedAt = {};  ///< Invalid: the step began when it was first seen here.
    Duration later = {};       ///< What comes after the step, which counts, too.
  };

  /// `ticked` is called after each second's estimate.
  TimeLeftBuilder(Clock& clock, std::function<void()> ticked) : clock_(clock), ticked_(std::move(ticked)) {}

  /// A new key is estimated at once; new figures under the same key count from the next second.
  void setInputs(Inputs inputs);
  /// Zero when the time is just over; nothing when nobody can tell.
  std::optional<Duration> estimate() const { return estimate_; }

  /// "About 3 min left". Empty without an estimate.
  static QString timeLeftLabel(std::optional<Duration> left);
  /// "Step 2 of 4 · About 3 min left", or the status alone.
  static QString withTimeLeft(const QString& status, std::optional<Duration> left);

 private:
  void restart();
  void noteFirstProgress();
  std::optional<Duration> estimateNow();

  Clock& clock_;
  std::function<void()> ticked_;
  Inputs inputs_;
  TimeLeftEstimator estimator_;
  QDateTime firstSeen_;
  std::optional<double> firstProgress_;  ///< Only what comes after it tells the speed.
  std::optional<Duration> estimate_;
  Clock::Timer timer_;
};
