#pragma once

#include <functional>
#include <memory>

#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// Who hosts which recording. Writes log their failure and pass it on.
class RecordingContactRepository {
 public:
  explicit RecordingContactRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// Adds a row each time: ask `isHost` first.
  Task<> addHost(QString contactId, QString ownerId, QString recordingId) const;
  Task<> removeHost(QString contactId, QString recordingId) const;
  /// Whether they host a recording in which they aren't heard.
  Task<bool> hostsUnheard(QString contactId, QString recordingId) const;
  Task<bool> isHost(QString contactId, QString recordingId) const;
  WatchQuery watchHostIds(QString recordingId, std::function<void(QStringList)> changed,
                          WatchFailed failed = {}) const;

 private:
  std::shared_ptr<Database> database_;
};
