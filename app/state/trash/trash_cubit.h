#pragma once

#include "app/state/people/contact_cubit.h"
#include "app/state/recording/recording_cubit.h"
#include "app/state/trash/trash_rows.h"

/// The trash of the open account.
class TrashCubit : public Cubit<TrashState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY stateChanged)
  Q_PROPERTY(bool isEmptying READ isEmptying NOTIFY stateChanged)
  /// What is in it, each row a `trashRow`.
  Q_PROPERTY(QAbstractItemModel* rows READ rows CONSTANT)

 public:
  TrashCubit(std::shared_ptr<PowerSyncCubit> session, std::shared_ptr<RecordingCubit> recordings,
             std::shared_ptr<ContactCubit> contacts);
  void close() override;

  /// Removes for good what the user was asked about, unless it was recovered meanwhile. What came into the
  /// trash since then stays. An item that fails doesn't keep the others, and the user is told.
  Task<> emptyTrash(TrashState asked);

  // Both throw when it can't be done.
  /// Does nothing with one that was recovered.
  Task<> permanentlyDeleteMultitrack(MultitrackPreparation preparation);
  Task<> restoreMultitrack(MultitrackPreparation preparation);

  bool isEmpty() const { return state().isEmpty(); }
  bool isEmptying() const { return state().isEmptying; }
  QAbstractItemModel* rows() { return &rows_; }
  /// Of a recording or a person. -1 for nothing in the trash.
  Q_INVOKABLE int rowOf(const QString& id) const { return rows_.rowOf(id); }

 private:
  void accountChanged();

  std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue() const;

  const std::shared_ptr<PowerSyncCubit> session_;
  OpenAccount account_;
  std::shared_ptr<RecordingCubit> recordings_;
  std::shared_ptr<ContactCubit> contacts_;
  WatchQuery deletedRecordings_, deletedContacts_, deletedPreparations_;
  TrashRows rows_;
};
