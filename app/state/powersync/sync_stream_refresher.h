/*
 * Reopens the sync stream through a function it is given, and drops requests that come while it is
 * disabled or not connected.
 */
#pragma once

#include <functional>
#include <optional>

#include "core/reports/logger.h"
#include "core/waiting/clock.h"

/// Restarts the sync when something that should have arrived doesn't: at most once in 30 seconds.
class SyncStreamRefresher {
 public:
  SyncStreamRefresher(std::function<Task<>()> openStream, Clock& clock)
      : openStream_(std::move(openStream)), clock_(clock) {}

  void enable() { enabled_ = true; }
  void disable() { enabled_ = false; }

  Task<> refresh(bool isConnected) {
    const qint64 now = clock_.elapsed();
    if (!enabled_ || !isConnected || (last_ && now - *last_ < 30'000)) co_return;
    // Set before the wait, so a second call during a slow restart is dropped. A failed attempt
    // counts too: after one at 10'000 the next can run at 40'000.
    last_ = now;
    try {
      co_await openStream_();
    } catch (const std::exception& error) {
      AppLogger::warning("PowerSync stream restart failed", error);
    }
  }

 private:
  std::function<Task<>()> openStream_;
  Clock& clock_;
  bool enabled_ = false;
  std::optional<qint64> last_;
};
