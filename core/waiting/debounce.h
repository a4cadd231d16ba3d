#pragma once

#include <optional>

#include "core/waiting/clock.h"

/// Calls its function once a burst of calls has been quiet for a while.
class Debouncer {
 public:
  Debouncer(Clock& clock, std::chrono::milliseconds quiet, std::function<void()> react)
      : clock_(clock), quiet_(quiet), react_(std::move(react)) {}

  void call() {
    timer_ = clock_.startTimer(quiet_, [this] { flush(); });
  }
  bool isWaiting() const { return timer_ != nullptr; }
  /// Does now what waits. Nothing when nothing waits.
  void flush() {
    if (!std::exchange(timer_, nullptr)) return;
    react_();
  }
  void cancel() { timer_.reset(); }

 private:
  Clock& clock_;
  std::chrono::milliseconds quiet_;
  std::function<void()> react_;
  Clock::Timer timer_;
};

/// Passes the first value on at once and then at most one in each interval: always the latest, and the last
/// one is never lost.
template <class T>
class Throttle {
 public:
  Throttle(Clock& clock, std::chrono::milliseconds interval, std::function<void(const T&)> react)
      : clock_(clock), interval_(interval), react_(std::move(react)) {}

  void set(T value) {
    if (timer_) {
      latest_ = std::move(value);
      return;
    }
    timer_ = clock_.startTimer(interval_, [this] { next(); });
    react_(value);
  }
  /// Passes on at once what waits.
  void flush() {
    if (latest_) react_(*std::exchange(latest_, std::nullopt));
  }

 private:
  void next() {
    timer_.reset();
    if (latest_) set(*std::exchange(latest_, std::nullopt));
  }

  Clock& clock_;
  std::chrono::milliseconds interval_;
  std::function<void(const T&)> react_;
  Clock::Timer timer_;
  std::optional<T> latest_;
};
