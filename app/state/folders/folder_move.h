#pragma once

#include <QQmlParserStatus>

#include "app/state/folders/folder_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// Puts recordings into a folder, or takes them out of the one in which all of them are, and tells the user
/// what it did.
class FolderMove : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ REQUIRED)
  Q_PROPERTY(FolderCubit* folders MEMBER folders_ REQUIRED)
  Q_PROPERTY(QStringList recordingIds MEMBER ids_ REQUIRED)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
  /// In which all of them are, also right after a move. Empty: none.
  Q_PROPERTY(QString currentFolderId READ currentFolderId NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;

  bool isBusy() const { return busy_; }
  QString currentFolderId() const;

  /// Takes them out when they are there already.
  Q_INVOKABLE void choose(const Folder& folder) { launch(moveTo(folder), "Moving recordings"); }
  Q_INVOKABLE void createAndMove(const QString& title) { launch(moveToNew(title), "Moving recordings"); }

  Task<> moveTo(Folder folder);
  Task<> moveToNew(QString title);

 Q_SIGNALS:
  void changed();
  void moved();

 private:
  QString folderInLibrary() const;
  const Recording* find(const QString& id) const;
  Task<bool> moveAll(QString folderId);
  void setBusy(bool busy);
  /// "“Pilot” moved to Season 2", "3 recordings moved to Season 2"
  QString said(const QString& what) const;

  RecordingCubit* recordings_ = nullptr;
  FolderCubit* folders_ = nullptr;
  QStringList ids_;
  bool busy_ = false;
  std::optional<QString> movedTo_;  ///< Until the library tells the same.
};
