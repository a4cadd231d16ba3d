#pragma once

#include "app/state/home/trash_state.h"
#include "app/state/people/contact_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// The trash of the open account.
class TrashCubit : public Cubit<TrashState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")

 public:
  TrashCubit(std::shared_ptr<PowerSyncCubit> session, std::shared_ptr<RecordingCubit> recordings,
             std::shared_ptr<ContactCubit> contacts);
  void close() override;

  /// Removes for good what is in it now. An item that fails doesn't keep the others, and the user is told.
  Task<> emptyTrash();

 private:
  void accountChanged();

  OpenAccount account_;
  std::shared_ptr<RecordingCubit> recordings_;
  std::shared_ptr<ContactCubit> contacts_;
  WatchQuery deletedRecordings_, deletedContacts_;
};
