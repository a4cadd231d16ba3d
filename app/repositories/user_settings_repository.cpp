#include "app/repositories/user_settings_repository.h"

#include "app/models/record_stamps.h"
#include "core/reports/logger.h"

namespace {
constexpr auto kKey = "analytics_enabled";

std::optional<QString> readValue(Reader& reader) {
  return reader
      .first("SELECT value FROM user_settings WHERE key = ? LIMIT 1", {kKey},
             [](const Row& row) { return row.optionalText(0); })
      .value_or(std::nullopt);
}

void writeValue(Transaction& transaction, const QString& value) {
  const auto id = transaction.first("SELECT id FROM user_settings WHERE key = ? LIMIT 1", {kKey},
                                    [](const Row& row) { return row.text(0); });
  if (id)
    transaction.run("UPDATE user_settings SET value = ? WHERE id = ?", {value, *id});
  else
    transaction.run("INSERT INTO user_settings(id, key, value) VALUES(?, ?, ?)", {newId(), kKey, value});
}
}  // namespace

Task<std::optional<QString>> UserSettingsRepository::getValue() const { return database_->read(readValue); }

WatchQuery UserSettingsRepository::watchValue(std::function<void(std::optional<QString>)> changed,
                                              WatchFailed failed) const {
  return database_->watch(readValue, std::move(changed), {.throttle = 30, .failed = std::move(failed)});
}

Task<> UserSettingsRepository::setValue(QString value) const {
  const auto database = database_;
  try {
    co_await database->write([value](Transaction& transaction) { writeValue(transaction, value); });
  } catch (const std::exception& error) {
    AppLogger::warning("UserSettingsRepository.setValue(analytics_enabled) failed", error);
    throw;
  }
}
