/*
 * Moves recordings into a present or new folder, or out of theirs, and follows the library to know
 * where they are. Both ways in set the object busy, go through moveAll() and tell of success; a
 * request that comes while it is busy is dropped. movedTo_ goes before the library's answer until
 * both agree, so the current folder is right directly after a move.
 */
#include "app/state/folders/folder_move.h"

#include <QPointer>

#include "core/values/in_quotes.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
void tellSuccess(const QString& message) { OrvoToast::show(message, {.type = OrvoToastType::Success}); }
}  // namespace

Task<bool> moveToFolder(RecordingCubit& library, const QStringList& recordingIds, const QString& folderId) {
  if (recordingIds.size() == 1) return library.updateRecordingFolder(recordingIds.first(), folderId);
  return library.bulkUpdateRecordingFolder(recordingIds, folderId);
}

void FolderMove::componentComplete() {
  // Not possible in a constructor: QML sets the required properties after it.
  connect(recordings_, &CubitBase::stateChanged, this, &FolderMove::followLibrary);
  followLibrary();
}

void FolderMove::followLibrary() {
  QSet<QString> wanted(ids_.begin(), ids_.end()), folders;
  const auto note = [&](const Recording& recording) {
    // Each id counts once, although the selected recording may be in the watched list as well.
    if (!wanted.remove(recording.id)) return;
    folders << recording.folderId.value_or(QString());
    title_ = recording.title;
  };
  const RecordingState& library = recordings_->state();
  if (library.selectedPodcast) note(*library.selectedPodcast);
  std::ranges::for_each(library.watchedPodcasts, note);
  // Both in "a" gives "a", both in none gives an empty id, and one of each gives nothing.
  inLibrary_ = folders.size() == 1 ? std::optional(*folders.begin()) : std::nullopt;
  if (movedTo_ == inLibrary_) movedTo_.reset();
  Q_EMIT changed();
}

void FolderMove::setBusy(bool busy) {
  busy_ = busy;
  Q_EMIT changed();
}

QString FolderMove::said(const QString& what) const {
  const QString who =
      ids_.size() == 1 ? inStraightQuotes(title_) : QStringLiteral("%1 recordings").arg(ids_.size());
  return who + u' ' + what;
}

Task<bool> FolderMove::moveAll(QString folderId) {
  const QPointer<FolderMove> self(this);
  const bool moved = co_await moveToFolder(*recordings_, ids_, folderId);
  if (!self || !moved) co_return false;
  movedTo_ = folderId;
  // Comes before the callback, which thus finds the new folder as the current one.
  followLibrary();
  if (afterMove_.isCallable()) afterMove_.call();
  co_return true;
}

Task<> FolderMove::moveTo(Folder folder) {
  const QPointer<FolderMove> self(this);
  if (busy_) co_return;
  // Read before the move, which changes the answer.
  const bool isRemoval = currentFolderId() == folder.id;
  setBusy(true);
  const bool moved = co_await moveAll(isRemoval ? QString() : folder.id);
  // Needed even after a success, as the callback in moveAll() may have destroyed this object.
  if (!self) co_return;
  if (moved) tellSuccess(said((isRemoval ? "removed from " : "moved to ") + folder.title));
  setBusy(false);
}

Task<> FolderMove::moveToNew(QString title) {
  const QPointer<FolderMove> self(this);
  if (busy_) co_return;
  setBusy(true);
  const auto folder = co_await folders_->createFolder(QStringLiteral("#6B7280"), title);
  if (!self) co_return;
  if (!folder)
    OrvoToast::show(folders_->errorMessage(), {.type = OrvoToastType::Error});
  else if (co_await moveAll(folder->id) && self)
    tellSuccess(QStringLiteral("Created \"%1\" and moved %2")
                    .arg(title, ids_.size() == 1 ? QStringLiteral("recording")
                                                 : QStringLiteral("%1 recordings").arg(ids_.size())));
  if (self) setBusy(false);
}
