#pragma once

#include "app/services/telemetry/telemetry_service.h"
#include "app/state/account/account_cubit.h"
#include "app/state/analytics/analytics_setting_cubit.h"
#include "app/state/appearance/theme_cubit.h"
#include "app/state/appearance/timeline_expanded_cubit.h"
#include "app/state/appearance/transcript_font_size_cubit.h"
#include "app/state/audio_settings/audio_settings_cubit.h"
#include "app/state/folders/folder_actions.h"
#include "app/state/home/home_imports.h"
#include "app/state/home/podcast_sync_notifications.h"
#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/onboarding/onboarding_cubit.h"
#include "app/state/people/contact_actions.h"
#include "app/state/people/transcription_cubit.h"
#include "app/state/recording/podcast_actions.h"
#include "app/state/search/search_cubit.h"
#include "app/state/trash/trash_actions.h"

/// The state holders that belong to one open account. They end with it, and the views that show them before
/// them.
class AccountHolders : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when an account is opened")
  Q_PROPERTY(PowerSyncCubit* session READ session CONSTANT)
  Q_PROPERTY(NavigationCubit* navigation READ navigation CONSTANT)
  Q_PROPERTY(DetailPaneCubit* detailPane READ detailPane CONSTANT)
  Q_PROPERTY(ThemeCubit* theme READ theme CONSTANT)
  Q_PROPERTY(AudioSettingsCubit* audioSettings READ audioSettings CONSTANT)
  Q_PROPERTY(AccountCubit* account READ account CONSTANT)
  Q_PROPERTY(AnalyticsSettingCubit* analyticsSetting READ analyticsSetting CONSTANT)
  Q_PROPERTY(FolderCubit* folders READ folders CONSTANT)
  Q_PROPERTY(FolderActions* folderActions READ folderActions CONSTANT)
  Q_PROPERTY(ContactCubit* contacts READ contacts CONSTANT)
  Q_PROPERTY(ContactActions* contactActions READ contactActions CONSTANT)
  Q_PROPERTY(TranscriptionCubit* transcription READ transcription CONSTANT)
  Q_PROPERTY(TrashCubit* trash READ trash CONSTANT)
  Q_PROPERTY(SearchCubit* search READ search CONSTANT)
  Q_PROPERTY(RecordingCubit* recordings READ recordings CONSTANT)
  Q_PROPERTY(MultitrackCubit* multitrack READ multitrack CONSTANT)
  Q_PROPERTY(PodcastActions* podcastActions READ podcastActions CONSTANT)
  Q_PROPERTY(HomeSelection* selection READ selection CONSTANT)
  Q_PROPERTY(TrashActions* trashActions READ trashActions CONSTANT)
  Q_PROPERTY(HomeImports* imports READ imports CONSTANT)

 public:
  /// What lives as long as the window.
  struct Window {
    std::shared_ptr<PowerSyncCubit> session;
    std::shared_ptr<NavigationCubit> navigation;
    std::shared_ptr<DetailPaneCubit> detailPane;
    // How the editor looks and sounds.
    std::shared_ptr<TranscriptFontSizeCubit> transcriptFontSize = {};
    std::shared_ptr<TimelineExpandedCubit> timelineExpanded = {};
    std::shared_ptr<AudioSettingsCubit> audioSettings = {};
    std::shared_ptr<ThemeCubit> theme = {};
    std::shared_ptr<OnboardingCubit> onboarding = {};
  };
  AccountHolders(Window window, AuthSession& auth, Preferences& preferences,
                 RecordingCubit::Services recordings);
  ~AccountHolders() override;

  PowerSyncCubit* session() const { return window_.session.get(); }
  const Window& window() const { return window_; }
  NavigationCubit* navigation() const { return window_.navigation.get(); }
  DetailPaneCubit* detailPane() const { return window_.detailPane.get(); }
  ThemeCubit* theme() const { return window_.theme.get(); }
  AudioSettingsCubit* audioSettings() const { return window_.audioSettings.get(); }
  AnalyticsSettingCubit* analyticsSetting() const { return analyticsSetting_.get(); }
  AccountCubit* account() const { return account_.get(); }
  std::shared_ptr<AccountCubit> sharedAccount() const { return account_; }
  FolderCubit* folders() const { return folders_.get(); }
  ContactCubit* contacts() const { return contacts_.get(); }
  std::shared_ptr<ContactCubit> sharedContacts() const { return contacts_; }
  ContactActions* contactActions() { return &contactActions_; }
  TranscriptionCubit* transcription() const { return transcription_.get(); }
  RecordingCubit* recordings() const { return recordings_.get(); }
  MultitrackCubit* multitrack() const { return multitrack_.get(); }
  TrashCubit* trash() const { return trash_.get(); }
  SearchCubit* search() const { return search_.get(); }
  FolderActions* folderActions() { return &folderActions_; }
  PodcastActions* podcastActions() { return &podcastActions_; }
  HomeSelection* selection() { return &selection_; }
  TrashActions* trashActions() { return &trashActions_; }
  HomeImports* imports() { return &imports_; }
  TelemetryService& telemetry() { return telemetry_; }

 private:
  const Window window_;
  TelemetryService telemetry_{window_.session->db(), [this] { return window_.session->getUserId(); }};
  const std::shared_ptr<AccountCubit> account_;
  const std::shared_ptr<AnalyticsSettingCubit> analyticsSetting_;
  const std::shared_ptr<FolderCubit> folders_;
  const std::shared_ptr<ContactCubit> contacts_;
  const std::shared_ptr<TranscriptionCubit> transcription_;
  const std::shared_ptr<RecordingCubit> recordings_;
  const std::shared_ptr<MultitrackCubit> multitrack_;
  const std::shared_ptr<TrashCubit> trash_;
  const std::shared_ptr<SearchCubit> search_;
  FolderActions folderActions_;
  HomeSelection selection_;
  ContactActions contactActions_;
  PodcastActions podcastActions_;
  TrashActions trashActions_;
  HomeImports imports_;
  PodcastSyncNotifications notifications_;
};
