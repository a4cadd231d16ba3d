#include "app/state/holders/account_holders.h"

namespace {

OwnContact ownContactIn(const ContactRepository& contacts) {
  return {.getByEmail = [contacts](QString email,
                                   QString ownerId) { return contacts.getByEmail(email, ownerId); },
          .watchByEmail =
              [contacts](QString email, QString ownerId, auto changed) {
                return contacts.watchByEmail(email, ownerId, std::move(changed));
              }};
}

}  // namespace

AccountHolders::AccountHolders(Window window, AuthSession& auth, Preferences& preferences,
                               RecordingCubit::Services recordings, const OtherSections& others)
    : window_(std::move(window)),
      account_(std::make_shared<AccountCubit>(window_.session, auth, preferences,
                                              ownContactIn(ContactRepository(window_.session->db())))),
      analyticsSetting_(std::make_shared<AnalyticsSettingCubit>(UserSettingsRepository(window_.session->db()),
                                                                recordings.analytics)),
      folders_(std::make_shared<FolderCubit>(window_.session)),
      contacts_(std::make_shared<ContactCubit>(window_.session)),
      transcription_(std::make_shared<TranscriptionCubit>(window_.session)),
      recordings_(std::make_shared<RecordingCubit>(window_.session, std::move(recordings))),
      search_(std::make_shared<SearchCubit>(window_.session, SystemClock::instance())),
      folderActions_(folders_, window_.navigation, recordings_),
      selection_({window_.navigation, window_.detailPane, recordings_}, others),
      sections_(selection_, others),
      imports_({window_.navigation, window_.detailPane, recordings_}, preferences, others.multitrack),
      notifications_(window_.session) {
  QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
}

AccountHolders::~AccountHolders() {
  search_->close();
  recordings_->close();
  transcription_->close();
  contacts_->close();
  folders_->close();
  analyticsSetting_->close();
  launch(account_->closeWhenIdle(), "Ending the account");
}
