/*
 * Turns an event's map into one row of analytics_events, with a single list that orders both the
 * column names and the bound values.
 */
#include "app/repositories/analytics_repository.h"

Task<> AnalyticsRepository::insert(QVariantMap event) const {
  static const QStringList columns = {"id",         "name",          "params",      "client_id",
                                      "session_id", "engagement_ms", "app_version", "os",
                                      "os_version", "locale",        "occurred_at"};
  SqlValues values;
  for (const QString& column : columns) {
    const QVariant value = event.value(column);
    if (!value.isValid() || value.isNull())
      values.append(SqlValue());
    else if (value.typeId() == QMetaType::QString)
      values.append(value.toString());
    else
      values.append(value.toLongLong());
  }
  // Eleven columns, eleven placeholders: a column added to the list needs another one here.
  return database_->execute(
      "INSERT INTO analytics_events(" + columns.join(", ") + ") VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
      values);
}
