#pragma once

#include <QCoreApplication>
#include <algorithm>
#include <vector>

#include "core/waiting/clock.h"
#include "testing/wait_for.h"

/// A clock that a test turns by hand.
class TestClock : public Clock {
 public:
  explicit TestClock(QDateTime start = QDateTime::fromString("2026-03-05T12:00:00Z", Qt::ISODate))
      : start_(std::move(start)) {}

  QDateTime now() const override { return start_.addMSecs(elapsed_); }
  qint64 elapsed() const override { return elapsed_; }

  /// Moves time on. Everything due on the way runs in its order, and what it leads to in the event loop too.
  void advance(Milliseconds by) {
    const qint64 end = elapsed_ + by.count();
    settle();
    while (true) {
      std::erase_if(timers_, [](const auto& timer) { return timer.expired(); });
      std::shared_ptr<Entry> next;
      for (const auto& weak : timers_)
        if (auto timer = weak.lock(); timer && !timer->done && timer->due <= end)
          if (!next || timer->due < next->due) next = timer;
      if (!next) break;
      elapsed_ = std::max(elapsed_, next->due);
      if (next->interval > 0)
        next->due += next->interval;
      else
        next->done = true;
      next->react();
      next.reset();
      settle();
    }
    elapsed_ = end;
  }
  /// Runs the event loop until something is due in exactly this time; false when that doesn't come. Time that
  /// moves on before a worker or a server has answered is lost on the wait that follows the answer.
  bool comesToWait(Milliseconds delay) const {
    return waitFor([&] {
      return std::ranges::any_of(timers_, [&](const auto& weak) {
        const auto timer = weak.lock();
        return timer && !timer->done && timer->due == elapsed_ + delay.count();
      });
    });
  }
  /// Runs what waits in the event loop.
  static void settle() {
    for (int i = 0; i < 5; i++) QCoreApplication::processEvents();
  }

 protected:
  struct Entry {
    qint64 due;
    qint64 interval;
    std::function<void()> react;
    bool done = false;
  };

  Timer makeTimer(Milliseconds delay, bool repeats, std::function<void()> react) override {
    auto entry = std::make_shared<Entry>(
        Entry{elapsed_ + delay.count(), repeats ? std::max<qint64>(1, delay.count()) : 0, std::move(react)});
    timers_.push_back(entry);
    return entry;
  }

 private:
  QDateTime start_;
  qint64 elapsed_ = 0;
  std::vector<std::weak_ptr<Entry>> timers_;
};
