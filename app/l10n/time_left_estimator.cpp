/*
 * Estimates the time left, either from the part done or from the usual length of such a job. Only
 * the first way keeps state: a smoothed total that carries over from call to call.
 */
#include "app/l10n/time_left_estimator.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double minFraction = 0.05;
constexpr auto minElapsed = std::chrono::seconds(10);

}  // namespace

// A refused call leaves the average untouched. The check on the fraction also keeps zero out of
// the division.
std::optional<TimeLeftEstimator::Duration> TimeLeftEstimator::update(Duration elapsed, double fraction) {
  if (fraction < minFraction || elapsed < minElapsed) return std::nullopt;
  const double seconds = std::chrono::duration<double>(elapsed).count();
  const double total = seconds / fraction;
  // A new total counts for a fifth: after 100 seconds, an estimate of 50 moves it to 90.
  totalSeconds_ = totalSeconds_ ? 0.8 * *totalSeconds_ + 0.2 * total : total;
  return Duration(std::llround(std::max(0.0, *totalSeconds_ - seconds) * 1000));
}

std::optional<TimeLeftEstimator::Duration> TimeLeftEstimator::against(Duration elapsed, Duration expected) {
  // Gives up beyond one and a half times the expected time, in whole numbers to avoid rounding.
  if (elapsed * 2 > expected * 3) return std::nullopt;
  return std::max(Duration(0), expected - elapsed);
}
