#pragma once

#include <QVariantMap>
#include <memory>

#include "sync/database.h"

/// Usage events. They are only queued for upload: nothing can be read back.
class AnalyticsRepository {
 public:
  explicit AnalyticsRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// The event's values by column name: id, name, params, client_id, session_id, engagement_ms, app_version,
  /// os, os_version, locale and occurred_at. A missing one is stored as absent.
  Task<> insert(QVariantMap event) const;

 private:
  std::shared_ptr<Database> database_;
};
