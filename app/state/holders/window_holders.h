#pragma once

#include "app/state/appearance/theme_cubit.h"
#include "app/state/appearance/timeline_expanded_cubit.h"
#include "app/state/appearance/transcript_font_size_cubit.h"
#include "app/state/audio_settings/audio_settings_cubit.h"
#include "app/state/holders/account_holders.h"
#include "app/state/holders/root_route.h"
#include "app/state/navigation/detail_pane_cubit.h"
#include "app/state/navigation/navigation_cubit.h"
#include "app/state/onboarding/onboarding_cubit.h"
#include "app/state/sign_in/login_cubit.h"
#include "app/state/version_check/version_check_cubit.h"

/// The state holders that live as long as the window, and through `account` those of the open account. Views
/// get this one object and take from it what they show.
class WindowHolders : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's start")
  Q_PROPERTY(PowerSyncCubit* session READ session CONSTANT)
  Q_PROPERTY(LoginCubit* login READ login CONSTANT)
  Q_PROPERTY(VersionCheckCubit* versionCheck READ versionCheck CONSTANT)
  Q_PROPERTY(NavigationCubit* navigation READ navigation CONSTANT)
  Q_PROPERTY(DetailPaneCubit* detailPane READ detailPane CONSTANT)
  Q_PROPERTY(ThemeCubit* theme READ theme CONSTANT)
  Q_PROPERTY(TranscriptFontSizeCubit* transcriptFontSize READ transcriptFontSize CONSTANT)
  Q_PROPERTY(TimelineExpandedCubit* timelineExpanded READ timelineExpanded CONSTANT)
  Q_PROPERTY(OnboardingCubit* onboarding READ onboarding CONSTANT)
  Q_PROPERTY(AudioSettingsCubit* audioSettings READ audioSettings CONSTANT)
  /// Null while no account is open. Another account has another object.
  Q_PROPERTY(AccountHolders* account READ account NOTIFY accountChanged)
  Q_PROPERTY(RootRoutes::Value route READ route NOTIFY routeChanged)

 public:
  /// Takes what the user chose earlier from the preferences.
  WindowHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth, Preferences& preferences);
  ~WindowHolders() override;

  PowerSyncCubit* session() const { return session_.get(); }
  std::shared_ptr<PowerSyncCubit> sharedSession() const { return session_; }
  LoginCubit* login() const { return login_.get(); }
  VersionCheckCubit* versionCheck() const { return versionCheck_.get(); }
  NavigationCubit* navigation() const { return navigation_.get(); }
  DetailPaneCubit* detailPane() const { return detailPane_.get(); }
  ThemeCubit* theme() const { return theme_.get(); }
  TranscriptFontSizeCubit* transcriptFontSize() const { return transcriptFontSize_.get(); }
  TimelineExpandedCubit* timelineExpanded() const { return timelineExpanded_.get(); }
  OnboardingCubit* onboarding() const { return onboarding_.get(); }
  AudioSettingsCubit* audioSettings() const { return audioSettings_.get(); }
  AccountHolders* account() const { return account_.get(); }
  /// account() for a view that ends with the account: a binding with this keeps the holders that it began
  /// with.
  Q_INVOKABLE AccountHolders* openAccount() const { return account_.get(); }
  RootRoute route() const { return route_; }

  /// Before the program ends: lets a logout or a deletion that runs finish, then ends the session.
  Task<> shutDown();

 Q_SIGNALS:
  void accountChanged();
  void routeChanged();

 private:
  void followSession();

  AuthSession& auth_;
  Preferences& preferences_;
  const std::shared_ptr<PowerSyncCubit> session_;
  const std::shared_ptr<LoginCubit> login_;
  const std::shared_ptr<VersionCheckCubit> versionCheck_;
  const std::shared_ptr<NavigationCubit> navigation_ = std::make_shared<NavigationCubit>();
  const std::shared_ptr<DetailPaneCubit> detailPane_ = std::make_shared<DetailPaneCubit>();
  const std::shared_ptr<ThemeCubit> theme_;
  const std::shared_ptr<TranscriptFontSizeCubit> transcriptFontSize_;
  const std::shared_ptr<TimelineExpandedCubit> timelineExpanded_;
  const std::shared_ptr<OnboardingCubit> onboarding_;
  const std::shared_ptr<AudioSettingsCubit> audioSettings_;
  std::shared_ptr<Database> database_;  ///< Whose holders `account_` are.
  std::unique_ptr<AccountHolders> account_;
  RootRoute route_ = RootRoute::Loading;
};
