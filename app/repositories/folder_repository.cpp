/*
 * Reads and writes the folders table. Reading is a watch that delivers the owner's whole list
 * anew, and each write goes through `logged` with a message of its own.
 */
#include "app/repositories/folder_repository.h"

#include "app/repositories/assignments.h"
#include "app/repositories/repository_write.h"

WatchQuery FolderRepository::watchAll(QString ownerId, std::function<void(QList<Folder>)> changed,
                                      WatchFailed failed) const {
  return database_->watch(
      [ownerId](Reader& reader) {
        // julianday sorts by moment and not by text, and the id gives folders of the same moment a
        // fixed order.
        return reader.all("SELECT * FROM folders WHERE owner_id = ? ORDER BY julianday(created_at) DESC, id",
                          {ownerId}, Folder::fromRow);
      },
      std::move(changed), {.failed = std::move(failed)});
}

Task<> FolderRepository::create(Folder folder) const {
  return logged(
      database_->execute("INSERT INTO folders (id, owner_id, title, description, icon, color, created_at, "
                         "updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                         {folder.id, folder.ownerId, folder.title, folder.description, folder.icon,
                          folder.color, folder.createdAt, folder.updatedAt}),
      "Failed to create folder");
}

Task<> FolderRepository::update(QString id, FolderChanges changes) const {
  Assignments row;
  if (changes.color) row.set("color", *changes.color);
  // Only the description goes through orNull; an empty title is written as it is.
  if (changes.description) row.set("description", orNull(*changes.description));
  if (changes.icon) row.set("icon", *changes.icon);
  if (changes.title) row.set("title", *changes.title);
  // Without a column to set there is no UPDATE to build, so nothing is run.
  if (row.isEmpty()) co_return;
  co_await logged(database_->execute(row.sql("folders"), row.values(id)), "Failed to update folder");
}

Task<> FolderRepository::remove(QString id) const {
  return logged(database_->execute("DELETE FROM folders WHERE id = ?", {id}), "Failed to delete folder");
}
