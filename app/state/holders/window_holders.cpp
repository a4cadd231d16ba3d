#include "app/state/holders/window_holders.h"

#include "app/services/engine/audio_output_service.h"

WindowHolders::WindowHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth,
                             Preferences& preferences)
    : auth_(auth),
      preferences_(preferences),
      session_(std::move(session)),
      login_(std::make_shared<LoginCubit>(auth, preferences, session_)),
      versionCheck_(
          std::make_shared<VersionCheckCubit>([] { return VersionCheckService::instance().check(); },
                                              BackendMaintenance::instance(), AppLifecycle::instance())),
      theme_(std::make_shared<ThemeCubit>(preferences)),
      transcriptFontSize_(std::make_shared<TranscriptFontSizeCubit>(preferences)),
      timelineExpanded_(std::make_shared<TimelineExpandedCubit>(preferences)),
      onboarding_(std::make_shared<OnboardingCubit>(preferences)),
      audioSettings_(std::make_shared<AudioSettingsCubit>(std::make_shared<AudioOutputService>(),
                                                          std::make_shared<AudioOutputStore>(preferences))) {
  theme_->load();
  transcriptFontSize_->load();
  timelineExpanded_->load();
  onboarding_->load();
  connect(session_.get(), &CubitBase::stateChanged, this, &WindowHolders::followSession);
  followSession();
}

WindowHolders::~WindowHolders() {
  session_->disconnect(this);
  account_.reset();
  const std::initializer_list<CubitBase*> holders = {
      audioSettings_.get(), onboarding_.get(), timelineExpanded_.get(), transcriptFontSize_.get(),
      theme_.get(),         detailPane_.get(), navigation_.get(),       versionCheck_.get(),
      login_.get(),         session_.get()};
  for (CubitBase* holder : holders) holder->close();
}

Task<> WindowHolders::shutDown() {
  const auto session = session_;
  if (account_) co_await account_->account()->closeWhenIdle();
  co_await session->shutDown();
}

void WindowHolders::followSession() {
  if (session_->state().db != database_) {
    database_ = session_->state().db;
    // The old account's views go first, with the event loop's next turn: they are bound to its holders.
    if (const auto old = account_.release()) {
      Q_EMIT accountChanged();
      old->deleteLater();
      // Nobody else is shown its folder or its pages.
      detailPane_->clear();
      navigation_->navigateToPodcasts();
    }
    if (database_) {
      account_ = std::make_unique<AccountHolders>(
          AccountHolders::Window{session_, navigation_, detailPane_, transcriptFontSize_, timelineExpanded_,
                                 audioSettings_, theme_, onboarding_},
          auth_, preferences_, RecordingCubit::defaultServices(auth_, preferences_));
      Q_EMIT accountChanged();
    }
  }
  const RootRoute route = resolveRootRoute(session_->state(), session_->getUserId().has_value());
  if (route != std::exchange(route_, route)) Q_EMIT routeChanged();
}
