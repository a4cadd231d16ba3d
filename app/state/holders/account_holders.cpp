#include "app/state/holders/account_holders.h"

namespace {

RecordingCubit::Services recordingServices(AuthSession& auth, Preferences& preferences) {
  const RecordingCubit::Services own = RecordingCubit::defaultServices();
  return {.auth = auth,
          .analytics = own.analytics,
          .maintenance = own.maintenance,
          .preferences = preferences,
          .clock = own.clock,
          .uploads = own.uploads,
          .files = own.files,
          .makeFollower = own.makeFollower,
          .detectMusic = own.detectMusic,
          .clearPendingSaves = own.clearPendingSaves};
}

}  // namespace

AccountHolders::AccountHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth,
                               Preferences& preferences)
    : recordings_(std::make_shared<RecordingCubit>(session, recordingServices(auth, preferences))),
      account_(std::make_shared<AccountCubit>(session, auth, preferences)),
      folders_(std::make_shared<FolderCubit>(session)) {}

AccountHolders::~AccountHolders() {
  folders_->close();
  launch(account_->closeWhenIdle(), "Closing the account's page");
  recordings_->close();
}
