#pragma once

#include "app/state/account/account_cubit.h"
#include "app/state/folders/folder_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// The state holders that belong to one open account. They end with it, and the views that show them before
/// them.
class AccountHolders : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when an account is opened")
  Q_PROPERTY(RecordingCubit* recordings READ recordings CONSTANT)
  Q_PROPERTY(AccountCubit* account READ account CONSTANT)
  Q_PROPERTY(FolderCubit* folders READ folders CONSTANT)

 public:
  AccountHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth, Preferences& preferences);
  ~AccountHolders() override;

  RecordingCubit* recordings() const { return recordings_.get(); }
  AccountCubit* account() const { return account_.get(); }
  FolderCubit* folders() const { return folders_.get(); }

 private:
  const std::shared_ptr<RecordingCubit> recordings_;
  const std::shared_ptr<AccountCubit> account_;
  const std::shared_ptr<FolderCubit> folders_;
};
