#include "app/state/folders/folder_move.h"

#include <QPointer>

#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
void tellSuccess(const QString& message) { OrvoToast::show(message, {.type = OrvoToastType::Success}); }
}  // namespace

void FolderMove::componentComplete() {
  connect(recordings_, &CubitBase::stateChanged, this, [this] {
    if (movedTo_ == folderInLibrary()) movedTo_.reset();
    Q_EMIT changed();
  });
}

const Recording* FolderMove::find(const QString& id) const {
  const auto& selected = recordings_->state().selectedPodcast;
  return selected && selected->id == id ? &*selected : recordings_->state().find(id);
}

QString FolderMove::folderInLibrary() const {
  std::optional<QString> common;
  for (const QString& id : ids_) {
    const Recording* recording = find(id);
    const QString folder = recording ? recording->folderId.value_or(QString()) : QString();
    if (folder != common.value_or(folder)) return {};
    common = folder;
  }
  return common.value_or(QString());
}

QString FolderMove::currentFolderId() const { return movedTo_ ? *movedTo_ : folderInLibrary(); }

void FolderMove::setBusy(bool busy) {
  busy_ = busy;
  Q_EMIT changed();
}

QString FolderMove::said(const QString& what) const {
  const Recording* one = ids_.size() == 1 ? find(ids_.first()) : nullptr;
  return (one ? u'"' + one->title + u'"' : QStringLiteral("%1 recordings").arg(ids_.size())) + u' ' + what;
}

Task<bool> FolderMove::moveAll(QString folderId) {
  const QPointer<FolderMove> self(this);
  // The library tells of a failure itself.
  const bool moved = co_await (ids_.size() == 1 ? recordings_->updateRecordingFolder(ids_.first(), folderId)
                                                : recordings_->bulkUpdateRecordingFolder(ids_, folderId));
  if (!self || !moved) co_return false;
  movedTo_ = folderId;
  Q_EMIT this->moved();
  co_return true;
}

Task<> FolderMove::moveTo(Folder folder) {
  const QPointer<FolderMove> self(this);
  if (busy_) co_return;
  const bool isRemoval = currentFolderId() == folder.id;
  setBusy(true);
  const bool moved = co_await moveAll(isRemoval ? QString() : folder.id);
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
    OrvoToast::show(QStringLiteral("Failed to create folder"), {.type = OrvoToastType::Error});
  else if (co_await moveAll(folder->id) && self)
    tellSuccess(QStringLiteral("Created \"%1\" and moved %2")
                    .arg(title, ids_.size() == 1 ? QStringLiteral("recording")
                                                 : QStringLiteral("%1 recordings").arg(ids_.size())));
  if (self) setBusy(false);
}
