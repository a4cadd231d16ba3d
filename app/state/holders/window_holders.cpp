/*
 * Makes the holders that last as long as the window and swaps those of the account whenever the
 * session's database changes. Each change of the session's state runs through followSession(),
 * which first replaces the account's holders and then works out the route. On the way out the
 * account ends before the window's holders that it uses.
 */
#include "app/state/holders/window_holders.h"

#include "app/services/engine/audio_output_service.h"

namespace {

AccountHolders::Window windowOf(std::shared_ptr<PowerSyncCubit> session, Preferences& preferences) {
  AccountHolders::Window window{
      .session = std::move(session),
      .navigation = std::make_shared<NavigationCubit>(),
      .detailPane = std::make_shared<DetailPaneCubit>(),
      .transcriptFontSize = std::make_shared<TranscriptFontSizeCubit>(preferences),
      .timelineExpanded = std::make_shared<TimelineExpandedCubit>(preferences),
      .audioSettings = std::make_shared<AudioSettingsCubit>(std::make_shared<AudioOutputService>(),
                                                            std::make_shared<AudioOutputStore>(preferences)),
      .theme = std::make_shared<ThemeCubit>(preferences),
      .onboarding = std::make_shared<OnboardingCubit>(preferences)};
  window.theme->load();
  window.transcriptFontSize->load();
  window.timelineExpanded->load();
  window.onboarding->load();
  return window;
}

}  // namespace

WindowHolders::WindowHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth,
                             Preferences& preferences)
    : auth_(auth),
      preferences_(preferences),
      window_(windowOf(std::move(session), preferences)),
      login_(std::make_shared<LoginCubit>(auth, preferences, window_.session)),
      versionCheck_(
          std::make_shared<VersionCheckCubit>([] { return VersionCheckService::instance().check(); },
                                              BackendMaintenance::instance(), AppLifecycle::instance())) {
  // The session may have a database already and not signal again, so its present state is followed
  // once by hand, after connecting.
  connect(window_.session.get(), &CubitBase::stateChanged, this, &WindowHolders::followSession);
  followSession();
}

WindowHolders::~WindowHolders() {
  // Closing the holders could change the session's state, and followSession() would then open an
  // account in the middle of the teardown.
  window_.session->disconnect(this);
  account_.reset();
  login_->close();
  versionCheck_->close();
#define X(Holder, name) window_.name.get(),
  const std::vector<CubitBase*> holders = {ORVO_WINDOW_HOLDERS(X)};
#undef X
  // Backwards through the list, so the session, its first entry, closes last.
  for (auto holder = holders.rbegin(); holder != holders.rend(); ++holder) (*holder)->close();
}

Task<> WindowHolders::shutDown() {
  // The local copy keeps the session alive across the first wait.
  const auto session = window_.session;
  if (account_) co_await account_->account()->closeWhenIdle();
  co_await session->shutDown();
}

// From no database to A it only makes holders. From A to B it announces the account twice, first
// as null and then as the new one. From A to none it announces null only.
void WindowHolders::followSession() {
  if (window_.session->state().db != database_) {
    // Stored before the signals, so a nested call finds the same database and doesn't swap again.
    database_ = window_.session->state().db;
    // The old account's views go first, with the event loop's next turn: they are bound to its holders.
    if (const auto old = account_.release()) {
      // release() has already emptied account_, so views that now ask for the account get null
      // while the old object still exists.
      Q_EMIT accountChanged();
      old->deleteLater();
      // Nobody else is shown its folder or its pages.
      detailPane()->clear();
      navigation()->navigateToPodcasts();
    }
    if (database_) {
      account_ = std::make_unique<AccountHolders>(window_, auth_, preferences_,
                                                  RecordingCubit::defaultServices(auth_, preferences_));
      Q_EMIT accountChanged();
    }
  }
  // Comes after the swap, so whoever hears of Home finds the account's holders in place.
  const RootRoute route =
      resolveRootRoute(window_.session->state(), window_.session->getUserId().has_value());
  if (route != std::exchange(route_, route)) Q_EMIT routeChanged();
}
