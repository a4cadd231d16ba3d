#pragma once

#include <memory>

#include "sync/database.h"

/// What the editor tells the back end about its work on a recording.
class TelemetryRepository {
 public:
  explicit TelemetryRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  struct Entry {
    QString createdAt;  ///< UTC.
    QString id;
    QString ownerId;
    QString payload;  ///< JSON.
    std::optional<QString> recordingId;
    QString type;
  };
  Task<> insert(Entry entry) const {
    return database_->execute(
        "INSERT INTO telemetry(id, owner_id, type, payload, recording_id, created_at) VALUES(?, ?, ?, ?, ?, "
        "?)",
        {entry.id, entry.ownerId, entry.type, entry.payload, entry.recordingId, entry.createdAt});
  }

 private:
  std::shared_ptr<Database> database_;
};
