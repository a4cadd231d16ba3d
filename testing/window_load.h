#pragma once

#include <benchmark/benchmark.h>
#include <time.h>

#include "core/waiting/clock.h"

/// The CPU time of the thread that asks: the window's.
inline double windowMilliseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// Counts what the window's thread did between start() and stop(), and the most of it at a stretch: `pause`.
/// Both in milliseconds of its own time, so that a busy machine changes nothing.
class WindowLoad {
 public:
  explicit WindowLoad(benchmark::State& state) : state_(state) {}
  ~WindowLoad() {
    state_.counters["window"] = benchmark::Counter(total_, benchmark::Counter::kAvgIterations);
    state_.counters["pause"] = pause_;
  }
  void start() {
    started_ = answered_ = windowMilliseconds();
    timer_ = SystemClock::instance().every(std::chrono::milliseconds(1), [this] { answer(); });
  }
  void stop() {
    answer();
    timer_.reset();
    total_ += answered_ - started_;
  }

 private:
  void answer() {
    const double now = windowMilliseconds();
    pause_ = std::max(pause_, now - std::exchange(answered_, now));
  }

  benchmark::State& state_;
  Clock::Timer timer_;
  double started_ = 0, answered_ = 0, total_ = 0, pause_ = 0;
};
