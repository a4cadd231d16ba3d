#pragma once

#include <functional>
#include <memory>

#include "app/models/folder.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// Every query and write on folders. Writes log their failure and pass it on.
class FolderRepository {
 public:
  explicit FolderRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// Newest first.
  WatchQuery watchAll(QString ownerId, std::function<void(QList<Folder>)> changed,
                      WatchFailed failed = {}) const;
  Task<> create(Folder folder) const;

  struct Content {
    QString color;
    std::optional<QString> description;
    QString icon;
    QString title;
  };
  Task<> update(QString id, Content content) const;
  /// The recordings in it stay as they are.
  Task<> remove(QString id) const;

 private:
  std::shared_ptr<Database> database_;
};
