#pragma once

#include <QDateTime>
#include <chrono>
#include <functional>
#include <memory>

#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"

/// Where time comes from. Who waits or measures is given one; a test gives a TestClock and turns it by hand.
class Clock {
 public:
  /// Runs as long as this lives.
  using Timer = std::shared_ptr<void>;
  using Milliseconds = std::chrono::milliseconds;

  virtual ~Clock() = default;

  /// The time of day, in UTC.
  virtual QDateTime now() const = 0;
  /// Milliseconds since some fixed moment. Never goes back.
  virtual qint64 elapsed() const = 0;

  /// Calls `react` once, from the event loop.
  [[nodiscard]] Timer startTimer(Milliseconds delay, std::function<void()> react) {
    return makeTimer(delay, false, std::move(react));
  }
  /// Calls `react` again and again.
  [[nodiscard]] Timer every(Milliseconds interval, std::function<void()> react) {
    return makeTimer(interval, true, std::move(react));
  }
  /// Throws Cancelled as soon as it is cancelled.
  Task<> wait(Milliseconds delay, Cancellation cancellation = {});

 protected:
  virtual Timer makeTimer(Milliseconds delay, bool repeats, std::function<void()> react) = 0;
};

/// The computer's own clock.
class SystemClock : public Clock {
 public:
  static SystemClock& instance();
  QDateTime now() const override { return QDateTime::currentDateTimeUtc(); }
  qint64 elapsed() const override;

 protected:
  Timer makeTimer(Milliseconds delay, bool repeats, std::function<void()> react) override;
};
