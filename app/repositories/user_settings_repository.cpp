/*
 * Keeps the owner's answer about analytics as text in the settings table. Reading and watching
 * share one query that settles on a single row, and writing brings the rows for the key to the
 * same value, so duplicates don't matter to callers.
 */
#include "app/repositories/user_settings_repository.h"

#include "app/models/record_stamps.h"
#include "app/repositories/assignments.h"
#include "core/reports/logger.h"

namespace {
constexpr auto kKey = "analytics_enabled";

// An undated 'false' sorts first, then dated rows from the newest; an undated 'true' comes last
// because SQLite puts NULL at the end of a descending order. No row and a row without a value both
// give nothing.
std::optional<QString> readValue(Reader& reader) {
  // Two devices that were answered before they knew of each other have made a row each: the later answer
  // holds, and so does a no from nobody knows when.
  return reader
      .first(
          "SELECT value FROM user_settings WHERE key = ? "
          "ORDER BY updated_at IS NULL AND value = 'false' DESC, julianday(updated_at) DESC LIMIT 1",
          {kKey}, [](const Row& row) { return row.optionalText(0); })
      .value_or(std::nullopt);
}

void writeValue(Transaction& transaction, const QString& value) {
  const QStringList rows = transaction.all("SELECT id FROM user_settings WHERE key = ?", {kKey},
                                           [](const Row& row) { return row.text(0); });
  const auto answer = Assignments().set("value", value);
  // Updates duplicates too, or an old row could still win in readValue.
  for (const QString& id : rows) transaction.run(answer.sql("user_settings"), answer.values(id));
  if (rows.isEmpty())
    transaction.run("INSERT INTO user_settings(id, key, value, updated_at) VALUES(?, ?, ?, later_than(NULL))",
                    {newId(), kKey, value});
}
}  // namespace

Task<std::optional<QString>> UserSettingsRepository::getValue() const { return database_->read(readValue); }

WatchQuery UserSettingsRepository::watchValue(std::function<void(std::optional<QString>)> changed,
                                              WatchFailed failed) const {
  return database_->watch(readValue, std::move(changed), {.throttle = 30, .failed = std::move(failed)});
}

Task<> UserSettingsRepository::setValue(QString value) const {
  // The coroutine's own copy keeps the database alive if the repository is gone before the write
  // ends.
  const auto database = database_;
  try {
    co_await database->write([value](Transaction& transaction) { writeValue(transaction, value); });
  } catch (const std::exception& error) {
    AppLogger::warning("UserSettingsRepository.setValue(analytics_enabled) failed", error);
    // Logging doesn't settle it: the caller still has to learn that the answer wasn't stored.
    throw;
  }
}
