#pragma once

#include <QSet>
#include <functional>
#include <memory>

#include "app/models/multitrack_preparation.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// Reads the account's multitrack preparations. Every change is a revision of its own, and the newest one is
/// the preparation: of what this computer saved and what came from others. A document that can't be read is
/// logged and left out.
class MultitrackRepository {
 public:
  MultitrackRepository(std::shared_ptr<Database> database, QString ownerId)
      : database_(std::move(database)), ownerId_(std::move(ownerId)) {}

  enum Include { Present, WithTrash };
  /// Latest edit first.
  Task<QList<MultitrackPreparation>> getAll(Include include = Present) const;
  WatchQuery watchAll(std::function<void(QList<MultitrackPreparation>)> changed, WatchFailed failed = {},
                      Include include = Present) const;

  /// The preparations of which a file or the document waits for its upload.
  Task<QSet<QString>> getWaitingForUpload() const;
  /// Says that files came, went or were transferred, or that a document was uploaded.
  WatchQuery watchFileStates(std::function<void()> changed, WatchFailed failed = {}) const;

 private:
  std::shared_ptr<Database> database_;
  QString ownerId_;
};
