#pragma once

#include "app/repositories/folder_repository.h"
#include "app/state/folders/folder_state.h"
#include "app/state/powersync/open_account.h"
#include "ui_kit/data/keyed_list_model.h"

/// The open account's folders, kept current. Follows the session: signed out, it is as at the beginning.
/// Whatever fails is told in the state.
class FolderCubit : public Cubit<FolderState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(FolderStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(QList<Folder> folders READ folders NOTIFY stateChanged)
  /// The folders for lists, each row a `folder`: a row stays as it is while others change.
  Q_PROPERTY(QAbstractItemModel* rows READ rows CONSTANT)
  Q_PROPERTY(QStringList additionalSelectedFolderIds READ additionalSelectedFolderIds NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)

 public:
  explicit FolderCubit(std::shared_ptr<PowerSyncCubit> session);
  void close() override;

  /// Nothing when it failed. The list follows.
  Task<std::optional<Folder>> createFolder(QString color, QString title);
  /// These two tell whether they worked.
  Task<bool> updateFolder(QString id, FolderChanges changes);
  /// Its recordings stay.
  Task<bool> deleteFolder(QString id);
  /// One that fails doesn't keep the others. Gives the number of those.
  Task<int> bulkDeleteFolders(QStringList ids);

  /// A click with Ctrl (`additive`) or Shift on a folder; `shownFolder` is the one that the navigation shows.
  Q_INVOKABLE void toggleFolderMultiSelection(const QString& clicked, bool additive,
                                              const QStringList& ordered, const QString& shownFolder);
  Q_INVOKABLE void clearFolderMultiSelection();
  std::optional<Folder> getFolderById(const QString& id) const;

  FolderStatus status() const { return state().status; }
  QList<Folder> folders() const { return state().folders; }
  QAbstractItemModel* rows() { return &rows_; }
  QStringList additionalSelectedFolderIds() const { return state().additionalSelectedFolderIds; }
  QString errorMessage() const { return state().errorMessage.value_or(QString()); }

 private:
  void accountChanged();
  void showFolders(QList<Folder> folders);
  void showError(const QString& message);

  struct FailureTexts {
    QString logged;
    QString shown;
  };
  /// Shows that a write runs. False, and an error in the state, while no account is open.
  bool beginWrite();
  /// Shows what the write ends in, unless its account has closed meanwhile.
  Task<bool> endWrite(Task<> write, FailureTexts texts);

  OpenAccount account_;
  WatchQuery watch_;
  KeyedListModel<Folder> rows_;
  QHash<QString, Folder> byId_;
};
