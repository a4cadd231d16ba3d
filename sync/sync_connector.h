#pragma once

#include <QDateTime>
#include <QList>
#include <QString>
#include <optional>

#include "core/state/cubit.h"
#include "core/values/json.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"

class Database;

struct SyncCredentials {
  QString endpoint;  ///< Address of the row-sync service.
  QString token;
  QString userId;
  std::optional<QDateTime> expiresAt;
};

/// What the application does for the database while it is connected. Called on the thread that opened it.
class SyncConnector {
 public:
  virtual ~SyncConnector() = default;
  /// Asked before the first request and again when the token ran out or was refused. May throw.
  virtual Task<SyncCredentials> fetchCredentials() = 0;
  /// The back end refused this token, whatever its own time says: the next credentials have another one.
  virtual void tokenRefused(const QString& /*token*/) {}
  /// Sends `nextTransaction()` and completes it. When it throws, the transaction stays and is tried again. It
  /// is cancelled when the database disconnects, which waits for its end.
  virtual Task<> uploadData(Database& database, Cancellation cancellation) = 0;
};

struct SyncStatus {
  bool connected = false;  ///< The service has answered, and nothing has failed since.
  bool uploading = false;
  bool hasSynced = false;  ///< Every row of the account has been here once.
  std::optional<QDateTime> lastSyncedAt;
  bool operator==(const SyncStatus&) const = default;
};

class SyncStatusHolder : public Cubit<SyncStatus> {
 public:
  using Cubit::publish;
  using Cubit::update;
};

enum class WriteKind { Put, Patch, Delete };

/// One write that waits for its upload.
struct QueuedWrite {
  qint64 number = 0;
  WriteKind kind = WriteKind::Put;
  QString table;
  QString id;
  Json values;  ///< All columns of a put, the changed ones of a patch, empty for a delete.
};

/// What one local write transaction left to upload, in the order of its writes.
struct QueuedTransaction {
  qint64 number = 0;
  QList<QueuedWrite> writes;
};
