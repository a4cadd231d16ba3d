#pragma once

#include <QJSValue>

#include "app/state/folders/folder_cubit.h"
#include "app/state/navigation/navigation_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// What people do with folders in lists: open and select them, make, rename and delete them, and put
/// recordings into them.
class FolderActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  /// The number of recordings in each folder, by its id.
  Q_PROPERTY(QVariantMap counts READ counts NOTIFY countsChanged)

 public:
  FolderActions(std::shared_ptr<FolderCubit> folders, std::shared_ptr<NavigationCubit> navigation,
                std::shared_ptr<RecordingCubit> recordings);

  const QVariantMap& counts() const { return counts_; }

  /// With Ctrl or Shift it joins the selection.
  Q_INVOKABLE void click(const QString& folderId);
  /// Also puts the recording into it, with the selection to which it belongs. Empty: none.
  Q_INVOKABLE void create(const QString& title, const QString& recordingId = {});
  Q_INVOKABLE void rename(const QString& folderId, const QString& title);
  Q_INVOKABLE void describe(const QString& folderId, const QString& description);
  /// Whether dropping the recording here would move it, or another of the selection that it brings along.
  Q_INVOKABLE bool takes(const QString& recordingId, const QString& folderId) const {
    return !notYetIn(folderId, recordingId).isEmpty();
  }
  Q_INVOKABLE void moveHere(const QString& recordingId, const QString& folderId);
  /// The menu of a folder in the list, which concerns the whole selection if the folder belongs to it.
  Q_INVOKABLE QVariant listItemActions(const Folder& folder, const QJSValue& rename);

  /// Asks whoever shows the folders to begin a new one.
  void requestNew() { Q_EMIT newRequested(); }

  Task<> confirmDelete(Folder folder);
  Task<> confirmBulkDelete(QStringList ids);

 Q_SIGNALS:
  void countsChanged();
  void newRequested();
  /// A name or a description couldn't be stored.
  void updateFailed();

 private:
  void countRecordings();
  Task<> createWith(QString title, QString recordingId);
  Task<> update(QString folderId, FolderChanges changes);
  QStringList notYetIn(const QString& folderId, const QString& draggedId) const;
  /// Empty when another computer has deleted it, too.
  QString shownFolder() const;
  QStringList targetsOf(const QString& folderId) const;

  std::shared_ptr<FolderCubit> folders_;
  std::shared_ptr<NavigationCubit> navigation_;
  std::shared_ptr<RecordingCubit> recordings_;
  quint64 countedRevision_ = 0;
  QVariantMap counts_;
};
