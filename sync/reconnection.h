#pragma once

#include "sync/sync_connector.h"

/// Calls `listener` each time that the back end answers again, as long as `context` lives: whatever waits
/// because there was no network goes on then.
inline QMetaObject::Connection onReconnect(const SyncStatusHolder& status, const QObject* context,
                                           std::function<void()> listener) {
  return QObject::connect(
      &status, &SyncStatusHolder::stateChanged, context,
      [&status, listener = std::move(listener), before = status.state().connected]() mutable {
        const bool now = status.state().connected;
        if (now != std::exchange(before, now) && now) listener();
      });
}
