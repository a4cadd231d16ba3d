#pragma once

#include <functional>
#include <memory>

#include "app/models/folder.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// What is absent stays as it is.
struct FolderChanges {
  std::optional<QString> color;
  std::optional<QString> description;  ///< An empty text removes it.
  std::optional<QString> icon;
  std::optional<QString> title;
};

/// Every query and write on folders. Writes log their failure and pass it on.
class FolderRepository {
 public:
  explicit FolderRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// Newest first.
  WatchQuery watchAll(QString ownerId, std::function<void(QList<Folder>)> changed,
                      WatchFailed failed = {}) const;
  Task<> create(Folder folder) const;
  Task<> update(QString id, FolderChanges changes) const;
  /// The recordings in it stay as they are.
  Task<> remove(QString id) const;

 private:
  std::shared_ptr<Database> database_;
};
