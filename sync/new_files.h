#pragma once

#include "sync/database.h"

/// Calls `listener` each time that the back end has got a file of the account, from whatever computer: who
/// asked for one too early can ask again.
inline WatchQuery watchNewFiles(Database& database, std::function<void()> listener) {
  return database.watch(
      [](Reader& reader) { return reader.number("SELECT number FROM ps_files"); },
      [listener = std::move(listener), before = std::optional<qint64>()](qint64 now) mutable {
        if (std::exchange(before, now).value_or(now) != now) listener();
      });
}
