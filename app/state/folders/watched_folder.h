#pragma once

#include "app/state/folders/folder_cubit.h"

/// One folder as it is now, for a view that names it. It tells of changes of this folder only.
class WatchedFolder : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(FolderCubit* folders MEMBER folders_ WRITE setFolders REQUIRED)
  /// Empty: none.
  Q_PROPERTY(QString folderId MEMBER folderId_ WRITE setFolderId REQUIRED)
  Q_PROPERTY(bool exists READ exists NOTIFY changed)
  /// These are empty while there is no such folder.
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString description READ description NOTIFY changed)

 public:
  void setFolders(FolderCubit* folders) {
    folders_ = folders;
    connect(folders, &CubitBase::stateChanged, this, &WatchedFolder::look);
    look();
  }
  void setFolderId(const QString& id) {
    folderId_ = id;
    look();
  }

  bool exists() const { return folder_.has_value(); }
  QString title() const { return folder_ ? folder_->title : QString(); }
  QString description() const { return folder_ ? folder_->description.value_or(QString()) : QString(); }

 Q_SIGNALS:
  void changed();

 private:
  void look() {
    auto now = folders_ ? folders_->getFolderById(folderId_) : std::nullopt;
    if (now == folder_) return;
    folder_ = std::move(now);
    Q_EMIT changed();
  }

  FolderCubit* folders_ = nullptr;
  QString folderId_;
  std::optional<Folder> folder_;
};
