#include "app/state/folders/folder_cubit.h"

#include <algorithm>

#include "app/state/selection/multi_selection.h"
#include "core/logger.h"

FolderCubit::FolderCubit(std::shared_ptr<PowerSyncCubit> session) : session_(std::move(session)) {
  sessionChanges_ = connect(session_.get(), &CubitBase::stateChanged, this, &FolderCubit::followSession);
  followSession();
}

void FolderCubit::close() {
  disconnect(sessionChanges_);
  watch_.cancel();
  Cubit::close();
}

void FolderCubit::followSession() {
  const auto userId = session_->getUserId();
  const auto database = session_->isLoggedIn() && userId ? session_->state().db : nullptr;
  if (database == database_) return;
  database_ = database;
  watch_.cancel();
  if (!database) {
    rows_.assign({});
    return publish({});
  }
  update([](FolderState& state) { state.status = FolderStatus::Loading; });
  watch_ = FolderRepository(database).watchAll(
      *userId, [this](QList<Folder> folders) { showFolders(std::move(folders)); },
      [this](std::exception_ptr failure) {
        try {
          std::rethrow_exception(failure);
        } catch (const std::exception& error) {
          AppLogger::error("Error watching folders", error);
          showError(QStringLiteral("Failed to load folders: ") + error.what());
        }
      });
}

void FolderCubit::showFolders(QList<Folder> folders) {
  QStringList ids;
  for (const Folder& folder : folders) ids << folder.id;
  rows_.assign({folders.begin(), folders.end()});
  update([&](FolderState& state) {
    state.status = FolderStatus::Success;
    state.folders = std::move(folders);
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

Task<bool> FolderCubit::write(Task<> write, QString failure) {
  auto self = alive(this);
  update([](FolderState& state) { state.status = FolderStatus::Loading; });
  try {
    co_await write;
    update([](FolderState& state) { state.status = FolderStatus::Success; });
    co_return true;
  } catch (const std::exception& error) {
    showError(failure + ": " + error.what());
  }
  co_return false;
}

Task<std::optional<Folder>> FolderCubit::createFolder(QString color, QString title) {
  auto self = alive(this);
  const auto userId = session_->getUserId();
  if (!userId || !database_) {
    showError(QStringLiteral("Not connected to database"));
    co_return std::nullopt;
  }
  const Folder folder = Folder::create(color, *userId, title);
  if (!co_await write(FolderRepository(database_).create(folder), "Failed to create folder"))
    co_return std::nullopt;
  co_return folder;
}

Task<bool> FolderCubit::updateFolder(QString id, FolderRepository::Content content) {
  auto self = alive(this);
  if (!database_) {
    showError(QStringLiteral("Not connected to database"));
    co_return false;
  }
  co_return co_await write(FolderRepository(database_).update(id, content), "Failed to update folder");
}

Task<bool> FolderCubit::deleteFolder(QString id) {
  auto self = alive(this);
  if (!database_) {
    showError(QStringLiteral("Not connected to database"));
    co_return false;
  }
  co_return co_await write(FolderRepository(database_).remove(id), "Failed to delete folder");
}

Task<> FolderCubit::bulkDeleteFolders(QStringList ids) {
  auto self = alive(this);
  ids.removeDuplicates();
  if (ids.isEmpty()) co_return;
  if (!database_) co_return showError(QStringLiteral("Not connected to database"));
  update([](FolderState& state) { state.status = FolderStatus::Loading; });
  const FolderRepository folders(database_);
  for (const QString& id : ids) {
    try {
      co_await folders.remove(id);
    } catch (const std::exception& error) {
      AppLogger::warning("Failed to delete folder " + id + " during bulk delete: " + error.what());
    }
  }
  update([](FolderState& state) {
    state.status = FolderStatus::Success;
    state.additionalSelectedFolderIds.clear();
  });
}

void FolderCubit::toggleFolderMultiSelection(const QString& clicked, bool additive,
                                             const QStringList& ordered, const QString& shownFolder) {
  update([&](FolderState& state) {
    state.additionalSelectedFolderIds =
        MultiSelection::toggle(additive, state.additionalSelectedFolderIds, ordered, shownFolder, clicked);
  });
}

void FolderCubit::clearFolderMultiSelection() {
  update([](FolderState& state) { state.additionalSelectedFolderIds.clear(); });
}

std::optional<Folder> FolderCubit::getFolderById(const QString& id) const {
  const auto& all = state().folders;
  const auto found =
      std::find_if(all.begin(), all.end(), [&](const Folder& folder) { return folder.id == id; });
  return found == all.end() ? std::nullopt : std::optional(*found);
}

QVariantMap FolderCubit::byId() const {
  QVariantMap folders;
  for (const Folder& folder : state().folders) folders.insert(folder.id, QVariant::fromValue(folder));
  return folders;
}
