/*
 * Builds the state holders of one open account and ends them again. The cubits come first, made
 * over the window's session, then the action objects, which are given the cubits they work on.
 * When the account goes, the destructor closes the cubits from the last made to the first, while
 * they all still exist.
 */
#include "app/state/holders/account_holders.h"

namespace {

// Each lambda holds its own copy of the repository, because the argument is a temporary that is
// gone once account_ is made.
OwnContact ownContactIn(const ContactRepository& contacts) {
  return {.getByEmail = [contacts](QString email,
                                   QString ownerId) { return contacts.getByEmail(email, ownerId); },
          .watchByEmail =
              [contacts](QString email, QString ownerId, auto changed) {
                return contacts.watchByEmail(email, ownerId, std::move(changed));
              },
          .watchAvatars = [contacts](auto changed) { return contacts.watchAvatarFiles(std::move(changed)); },
          .avatarPath = [](QString fileId) -> std::optional<QString> {
            const QString path = AvatarService::getLocalAvatarPath(fileId);
            return path.isEmpty() ? std::nullopt : std::optional(path);
          }};
}

}  // namespace

AccountHolders::AccountHolders(Window window, AuthSession& auth, Preferences& preferences,
                               RecordingCubit::Services recordings)
    : window_(std::move(window)),
      account_(std::make_shared<AccountCubit>(window_.session, auth, preferences,
                                              ownContactIn(ContactRepository(window_.session->db())))),
      analyticsSetting_(std::make_shared<AnalyticsSettingCubit>(UserSettingsRepository(window_.session->db()),
                                                                recordings.analytics)),
      folders_(std::make_shared<FolderCubit>(window_.session)),
      contacts_(std::make_shared<ContactCubit>(window_.session)),
      transcription_(std::make_shared<TranscriptionCubit>(window_.session)),
      recordings_(std::make_shared<RecordingCubit>(window_.session, std::move(recordings))),
      multitrack_(MultitrackCubit::create(window_.session)),
      trash_(std::make_shared<TrashCubit>(window_.session, recordings_, contacts_)),
      search_(std::make_shared<SearchCubit>(window_.session, SystemClock::instance())),
      folderActions_(folders_, window_.navigation, recordings_),
      selection_({window_.navigation, window_.detailPane, recordings_, contacts_, trash_}, multitrack_),
      contactActions_({contacts_, recordings_, trash_, account_}, selection_),
      podcastActions_({window_.session, recordings_, folders_, trash_}, selection_),
      trashActions_(selection_, trash_),
      imports_({window_.navigation, window_.detailPane, recordings_, contacts_, trash_}, preferences,
               multitrack_),
      notifications_(window_.session) {
  // This object has no parent, and WindowHolders::openAccount() returns it from an invokable.
  // Without this line the QML engine would take ownership, and its garbage collector could delete
  // what WindowHolders still owns.
  QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
}

AccountHolders::~AccountHolders() {
  // TrashCubit was given the recordings and the contacts, so it closes before them.
  search_->close();
  trash_->close();
  multitrack_->close();
  recordings_->close();
  transcription_->close();
  contacts_->close();
  folders_->close();
  analyticsSetting_->close();
  // A destructor can't await, so the task is launched and runs on by itself.
  launch(account_->closeWhenIdle(), "Ending the account");
}
