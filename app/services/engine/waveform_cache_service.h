#pragma once

#include <functional>
#include <memory>

#include "bridge/change_stream.h"
#include "bridge/handles/waveform_cache.h"
#include "core/state/event_stream.h"
#include "core/waiting/async_mutex.h"
#include "core/waiting/clock.h"

/// The engine's waveforms of the signed-in account. This service alone opens and closes them; engine objects
/// that got them through `setWaveformCache` only use them.
class WaveformCacheService : public std::enable_shared_from_this<WaveformCacheService> {
 public:
  using UserId = std::function<std::optional<QString>()>;
  explicit WaveformCacheService(UserId userId, Clock& clock = SystemClock::instance())
      : userId_(std::move(userId)), clock_(clock) {}
  /// Of whoever is signed in to the program.
  static const std::shared_ptr<WaveformCacheService>& instance();

  /// Opened once, until the next reset. Fails while nobody is signed in; the next call tries again.
  Task<WaveformCache> handle();
  /// The waveforms have changed: draw them again.
  EventStream<>& changes() { return changes_; }

  /// Closes the cache. The next `handle` opens that of whoever is signed in then. `wipe` deletes the
  /// waveforms of all accounts. Never fails; what takes too long is left behind.
  Task<> reset(bool wipe = false);
  /// For good.
  Task<> close();

 private:
  struct Session;
  Task<> open(std::shared_ptr<Session> session);
  Task<WaveformCache> openCache(std::shared_ptr<Session> session);
  Task<> finish(std::shared_ptr<Session> session, bool wipe);
  Task<> closeCache(std::shared_ptr<Session> session);

  UserId userId_;
  Clock& clock_;
  std::shared_ptr<Session> session_;
  AsyncMutex resets_;
  EventStream<> changes_;
  bool closed_ = false;
};
