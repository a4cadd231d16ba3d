/*
 * Gives callers one opened cache and takes it away again at a reset. The state turns on a shared
 * Session: `handle` makes it and starts `open`, its callers wait for the session's shared result,
 * and `reset` detaches it and marks it as ended. An opening first waits its turn among the resets,
 * so that it doesn't meet a folder that is still being closed or wiped. After its later waits it
 * looks at the mark, and ends in SessionEnded if a reset has overtaken it.
 */
#include "app/services/engine/waveform_cache_service.h"

#include <QDir>

#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/storage/app_paths.h"
#include "core/reports/logger.h"
#include "core/waiting/wait.h"
#include "core/waiting/worker.h"

using namespace std::chrono_literals;

namespace {

/// The account was closed before its cache was open.
struct SessionEnded : std::runtime_error {
  SessionEnded() : std::runtime_error("Waveform cache session ended") {}
};

Task<> nothing() { co_return; }
Task<WaveformCache> outcomeOf(SharedResult<WaveformCache> cache) { co_return co_await cache; }

/// Empty when it can't be made: then the waveforms live in memory.
QString cacheFolder(const QString& userId) {
  const QString folder = AppPaths::waveformCache(userId);
  if (QDir().mkpath(folder)) return folder;
  AppLogger::warning("WaveformCacheService: Waveform disk cache unavailable; using memory");
  return {};
}

}  // namespace

/// From the first use of a cache to its reset.
struct WaveformCacheService::Session {
  SharedResult<WaveformCache> cache;
  ChangeStream changes;
  bool ended = false;
};

const std::shared_ptr<WaveformCacheService>& WaveformCacheService::instance() {
  static const auto service = std::make_shared<WaveformCacheService>([] {
    const QString account = AppPaths::activeAccountId();
    return account.isEmpty() ? std::nullopt : std::optional(account);
  });
  return service;
}

Task<WaveformCache> WaveformCacheService::handle() {
  if (closed_) throw std::runtime_error("Waveform cache service closed");
  if (!session_) {
    session_ = std::make_shared<Session>();
    open(session_);
  }
  const auto cache = session_->cache;
  co_return co_await cache;
}

Task<> WaveformCacheService::open(std::shared_ptr<Session> session) {
  // `handle` doesn't wait for this task, so the task itself keeps the service alive.
  const auto self = shared_from_this();
  try {
    const WaveformCache cache = co_await openCache(session);
    session->cache.set(cache);
  } catch (...) {
    // Goes before the waiters are told, so that one who calls `handle` again at once gets a new
    // session. After a reset the member may hold a later session, which must stay.
    if (session_ == session) session_.reset();
    session->cache.fail(std::current_exception());
  }
}

Task<WaveformCache> WaveformCacheService::openCache(std::shared_ptr<Session> session) {
  co_await resets_.run(nothing);
  if (session->ended) throw SessionEnded();
  const auto userId = userId_();
  if (!userId) throw std::runtime_error("Waveform cache requires an account");
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  if (session->ended) throw SessionEnded();
  WaveformCache cache = co_await WaveformCache::newInstance(cacheFolder(*userId));
  // Nobody else has got this cache yet, so it must be closed here; `closeCache` sees just the
  // failure.
  if (session->ended) {
    co_await cache.close();
    cache.dispose();
    throw SessionEnded();
  }
  session->changes = cache.changes();
  // Weak, since the service holds the session and the session holds the stream.
  session->changes.listen([weak = weak_from_this()](quint64) {
    if (const auto self = weak.lock()) self->changes_.emit();
  });
  co_return cache;
}

Task<> WaveformCacheService::reset(bool wipe) {
  // Runs at the call, before any wait: a `handle` straight after it gets a new session, whose
  // opening queues behind this reset.
  const auto session = std::exchange(session_, nullptr);
  if (session) session->ended = true;
  return resets_.run([self = shared_from_this(), session, wipe] { return self->finish(session, wipe); });
}

Task<> WaveformCacheService::finish(std::shared_ptr<Session> session, bool wipe) {
  if (session) {
    session->changes.cancel();
    co_await closeCache(session);
  }
  if (!wipe) co_return;
  const bool removed = co_await onWorker([root = AppPaths::waveformCacheRoot()] {
    return !QDir(root).exists() || QDir(root).removeRecursively();
  });
  if (!removed) AppLogger::warning("WaveformCacheService: Unable to remove waveform cache");
}

Task<> WaveformCacheService::closeCache(std::shared_ptr<Session> session) {
  try {
    // The two limits add up: a cache that hangs holds up the closing for about ten seconds at
    // most.
    WaveformCache cache = co_await waitAtMost(outcomeOf(session->cache), 5s, clock_);
    co_await waitAtMost(cache.close(), 5s, clock_);
    cache.dispose();
  } catch (const SessionEnded&) {  // It was never opened.
  } catch (const std::exception& error) {
    AppLogger::warning("WaveformCacheService: Waveform cache ended during reset", error);
  }
}

Task<> WaveformCacheService::close() {
  closed_ = true;
  return reset();
}
