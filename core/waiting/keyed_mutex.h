#pragma once

#include <QHash>
#include <memory>

#include "core/waiting/async_mutex.h"

/// An AsyncMutex for each key, there as long as somebody uses it.
class KeyedMutex {
 public:
  /// Runs `action` when everything handed in before with the same key has ended.
  template <class Action>
  std::invoke_result_t<Action> run(QString key, Action action) {
    const std::shared_ptr<AsyncMutex> mutex = of(key);
    co_return co_await mutex->run(std::move(action));
  }
  /// Whether something runs or waits with this key.
  bool isBusy(const QString& key) const { return !mutexes_.value(key).expired(); }

 private:
  std::shared_ptr<AsyncMutex> of(const QString& key) {
    mutexes_.removeIf([](const auto& entry) { return entry.value().expired(); });
    auto mutex = mutexes_.value(key).lock();
    if (!mutex) mutexes_[key] = mutex = std::make_shared<AsyncMutex>(key);
    return mutex;
  }

  QHash<QString, std::weak_ptr<AsyncMutex>> mutexes_;
};
