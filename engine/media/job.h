#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <thread>

#include "engine/media/engine_error.h"

namespace engine {

/// Progress and cancellation of one long piece of work. Any thread may read, advance or cancel it.
class Job {
 public:
  explicit Job(int threads = usualThreads()) : threads_(threads) {}

  /// How many threads the work may take.
  int threads() const { return threads_; }

  void expect(uint64_t total) { total_ = total; }
  void advance(uint64_t amount) { done_ += amount; }
  void finish() { done_ = total_.load(); }
  void cancel() { cancelled_ = true; }
  /// Cancels every job, also those that are still to come: the application ends.
  static void cancelAll() { allCancelled_ = true; }

  uint64_t done() const { return done_; }
  uint64_t total() const { return total_; }
  bool isCancelled() const { return cancelled_ || allCancelled_; }

  /// Between 0 and 1; 0 while the total isn't known.
  double fraction() const {
    const uint64_t total = total_;
    return total == 0 ? 0 : std::min(1.0, double(done_) / double(total));
  }

  void throwIfCancelled(const char* message = "Cancelled") const {
    if (isCancelled()) throw CancelledError(message);
  }

 private:
  /// Three where there are three cores; of more, half are left to the window and to playback.
  static int usualThreads() {
    static const int cores = std::max(1, int(std::thread::hardware_concurrency()));
    return std::min(cores, std::clamp(cores / 2, 3, 4));
  }

  const int threads_;
  std::atomic<uint64_t> done_ = 0;
  std::atomic<uint64_t> total_ = 0;
  std::atomic<bool> cancelled_ = false;
  static inline std::atomic<bool> allCancelled_ = false;
};

}  // namespace engine
