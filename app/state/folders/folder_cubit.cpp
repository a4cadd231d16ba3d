/*
 * Mirrors the open account's folders into the state, a list model and a lookup by id. A watch on
 * the database feeds showFolders(). Writes don't touch these lists themselves: they go to the
 * repository, and the watch brings back what changed. beginWrite() has to come before every write
 * and refuses it without an account. When a write ends, the database is compared with the one it
 * began with, so that a former account's outcome doesn't show under the next one.
 */
#include "app/state/folders/folder_cubit.h"

#include "app/state/selection/multi_selection.h"
#include "core/reports/logger.h"

FolderCubit::FolderCubit(std::shared_ptr<PowerSyncCubit> session) : account_(std::move(session)) {
  account_.follow([this] { accountChanged(); });
}

void FolderCubit::close() {
  // Both end before the cubit closes, so that neither calls back into a closed one.
  account_.leave();
  watch_.cancel();
  Cubit::close();
}

void FolderCubit::accountChanged() {
  // Ended before the lists are emptied, or it could fill them again with the former account's
  // folders.
  watch_.cancel();
  byId_.clear();
  rows_.assign({});
  const auto database = account_.database();
  if (!database) return publish({});
  publish({.status = FolderStatus::Loading});
  watch_ = FolderRepository(database).watchAll(
      account_.ownerId(), [this](QList<Folder> folders) { showFolders(std::move(folders)); },
      [this](std::exception_ptr failure) {
        try {
          std::rethrow_exception(failure);
        } catch (const std::exception& error) {
          AppLogger::error("Error watching folders", error);
          // The folders that were loaded before stay in the state, as only the status and the
          // message change.
          showError(QStringLiteral("Failed to load folders: ") + error.what());
        }
      });
}

void FolderCubit::showFolders(QList<Folder> folders) {
  // Taken first, because the list is moved into the state below.
  const QStringList ids = idsOf(folders);
  byId_.clear();
  // The lookup and the rows are filled before the state changes, so whoever reacts to the change
  // finds the new folders through getFolderById().
  for (const Folder& folder : folders) byId_.insert(folder.id, folder);
  rows_.assign({folders.begin(), folders.end()});
  update([&](FolderState& state) {
    state.status = FolderStatus::Success;
    state.folders = std::move(folders);
    // Drops selected folders that are gone: of "b" and "c", only "c" is left once "b" has been
    // deleted.
    state.additionalSelectedFolderIds =
        MultiSelection::pruneToVisible(state.additionalSelectedFolderIds, ids);
  });
}

void FolderCubit::showError(const QString& message) {
  update([&](FolderState& state) {
    state.status = FolderStatus::Error;
    state.errorMessage = message;
  });
}

bool FolderCubit::beginWrite() {
  if (account_.database())
    update([](FolderState& state) { state.status = FolderStatus::Loading; });
  else
    showError(QStringLiteral("Not connected to database"));
  return account_.database() != nullptr;
}

Task<bool> FolderCubit::endWrite(Task<> write, FailureTexts texts) {
  auto self = alive(this);
  const auto database = account_.database();
  try {
    co_await write;
  } catch (const std::exception& error) {
    AppLogger::error(texts.logged, error);
    // After a change of account the failure is only logged and returned.
    if (database == account_.database()) showError(texts.shown + ": " + error.what());
    co_return false;
  }
  if (database == account_.database())
    update([](FolderState& state) { state.status = FolderStatus::Success; });
  co_return true;
}

Task<std::optional<Folder>> FolderCubit::createFolder(QString color, QString title) {
  if (!beginWrite()) co_return std::nullopt;
  // Made here rather than read back, so the caller gets the folder without waiting for the watch.
  const Folder folder = Folder::create(color, account_.ownerId(), title);
  const bool isCreated = co_await endWrite(FolderRepository(account_.database()).create(folder),
                                           {"Error creating folder", "Failed to create folder"});
  co_return isCreated ? std::optional(folder) : std::nullopt;
}

Task<bool> FolderCubit::updateFolder(QString id, FolderChanges changes) {
  if (!beginWrite()) co_return false;
  co_return co_await endWrite(FolderRepository(account_.database()).update(id, changes),
                              {"Error updating folder", "Failed to update folder"});
}

Task<bool> FolderCubit::deleteFolder(QString id) {
  if (!beginWrite()) co_return false;
  co_return co_await endWrite(FolderRepository(account_.database()).remove(id),
                              {"Error deleting folder", "Failed to delete folder"});
}

Task<int> FolderCubit::bulkDeleteFolders(QStringList ids) {
  auto self = alive(this);
  // A repeated id would be removed twice and could count twice as a failure.
  ids.removeDuplicates();
  // Without an account all of them count as failed. An empty list gives 0 and leaves the state
  // alone.
  if (ids.isEmpty() || !beginWrite()) co_return int(ids.size());
  const auto database = account_.database();
  // Stays with the database in which the deletion began, even if the account changes between two
  // folders.
  const FolderRepository folders(database);
  int failed = 0;
  for (const QString& id : ids) {
    try {
      co_await folders.remove(id);
    } catch (const std::exception& error) {
      AppLogger::warning("Failed to delete folder " + id + " during bulk delete: " + error.what());
      failed++;
    }
  }
  if (database == account_.database())
    update([](FolderState& state) {
      // Also when some failed: their number goes to the caller, who tells the user.
      state.status = FolderStatus::Success;
      state.additionalSelectedFolderIds.clear();
    });
  co_return failed;
}

void FolderCubit::toggleFolderMultiSelection(const QString& clicked, bool additive,
                                             const QStringList& ordered, const QString& shownFolder) {
  // The shown folder is part of the selection anyway and isn't kept among the additional ones.
  if (clicked == shownFolder) return;
  update([&](FolderState& state) {
    state.additionalSelectedFolderIds =
        MultiSelection::toggle(additive, state.additionalSelectedFolderIds, ordered, shownFolder, clicked);
  });
}

void FolderCubit::clearFolderMultiSelection() {
  // Navigation calls this at each of its changes, mostly with nothing to clear.
  if (state().additionalSelectedFolderIds.isEmpty()) return;
  update([](FolderState& state) { state.additionalSelectedFolderIds.clear(); });
}

std::optional<Folder> FolderCubit::getFolderById(const QString& id) const {
  const auto found = byId_.constFind(id);
  return found == byId_.cend() ? std::nullopt : std::optional(*found);
}
