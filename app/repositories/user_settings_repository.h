#pragma once

#include <functional>
#include <memory>

#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// The synced setting that holds the consent to usage analytics: "true" or "false", absent before the first
/// answer.
class UserSettingsRepository {
 public:
  explicit UserSettingsRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  Task<std::optional<QString>> getValue() const;
  WatchQuery watchValue(std::function<void(std::optional<QString>)> changed, WatchFailed failed = {}) const;
  Task<> setValue(QString value) const;

 private:
  std::shared_ptr<Database> database_;
};
