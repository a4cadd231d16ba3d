#pragma once

#include <algorithm>
#include <chrono>

/// The waits between attempts: each twice the one before, up to a longest.
class BackOff {
 public:
  using Milliseconds = std::chrono::milliseconds;

  BackOff(Milliseconds first, Milliseconds longest) : first_(first), longest_(longest), next_(first) {}

  /// The wait before the next attempt. `chance` between 0 and 1 lengthens it by up to `jitter` of itself.
  Milliseconds next(double jitter = 0, double chance = 0) {
    const Milliseconds wait = next_;
    next_ = std::min(next_ * 2, longest_);
    return wait + Milliseconds(qint64(double(wait.count()) * jitter * chance));
  }
  /// After a success.
  void reset() { next_ = first_; }

 private:
  Milliseconds first_, longest_, next_;
};
