#pragma once

#include <QElapsedTimer>
#include <algorithm>

#include "core/waiting/clock.h"

/// For benchmarks: the longest time in which the event loop didn't answer while this lived.
class LongestBlock {
 public:
  LongestBlock() {
    since_.start();
    timer_ = SystemClock::instance().every(std::chrono::milliseconds(1),
                                           [this] { longest_ = std::max(longest_, since_.restart()); });
  }
  double milliseconds() const { return double(std::max(longest_, since_.elapsed())); }

 private:
  QElapsedTimer since_;
  qint64 longest_ = 0;
  Clock::Timer timer_;
};
