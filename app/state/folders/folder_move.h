#pragma once

#include <QJSValue>
#include <QQmlParserStatus>

#include "app/state/folders/folder_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// Whether all of them were moved; the library has told the user of a failure. An empty id takes them out of
/// their folders.
Task<bool> moveToFolder(RecordingCubit& library, const QStringList& recordingIds, const QString& folderId);

/// Puts recordings into a folder, or takes them out of the one in which all of them are, and tells the user
/// what it did.
class FolderMove : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ REQUIRED)
  Q_PROPERTY(FolderCubit* folders MEMBER folders_ REQUIRED)
  Q_PROPERTY(QStringList recordingIds MEMBER ids_ REQUIRED)
  /// A function that is called after every move, if any.
  Q_PROPERTY(QJSValue afterMove MEMBER afterMove_ WRITE setAfterMove)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
  /// In which all of them are, also right after a move. Empty: none.
  Q_PROPERTY(QString currentFolderId READ currentFolderId NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;

  void setAfterMove(const QJSValue& function) { afterMove_ = function; }
  bool isBusy() const { return busy_; }
  QString currentFolderId() const { return movedTo_.value_or(inLibrary_.value_or(QString())); }

  /// Takes them out when they are there already.
  Q_INVOKABLE void choose(const Folder& folder) { launch(moveTo(folder), "Moving recordings"); }
  Q_INVOKABLE void createAndMove(const QString& title) { launch(moveToNew(title), "Moving recordings"); }

 Q_SIGNALS:
  void changed();

 private:
  Task<> moveTo(Folder folder);
  Task<> moveToNew(QString title);
  void followLibrary();
  Task<bool> moveAll(QString folderId);
  void setBusy(bool busy);
  /// `what` after the recording's title, or after the number of several.
  QString said(const QString& what) const;

  RecordingCubit* recordings_ = nullptr;
  FolderCubit* folders_ = nullptr;
  QStringList ids_;
  QJSValue afterMove_;
  bool busy_ = false;
  QString title_;                     ///< Of the recording, where it is one.
  std::optional<QString> inLibrary_;  ///< Their folder, empty for none. Nothing when they are in several.
  std::optional<QString> movedTo_;    ///< Until the library tells the same.
};
