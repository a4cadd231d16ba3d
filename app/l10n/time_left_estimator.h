#pragma once

#include <chrono>
#include <optional>

/// How long a running job will still take. One for each job.
class TimeLeftEstimator {
 public:
  using Duration = std::chrono::milliseconds;

  /// From the part done, 0 to 1. Nothing as long as too little is known. Jumps are smoothed.
  std::optional<Duration> update(Duration elapsed, double fraction);
  /// From the time that such a job usually takes. Nothing when this one is far behind.
  static std::optional<Duration> against(Duration elapsed, Duration expected);

 private:
  std::optional<double> totalSeconds_;
};
