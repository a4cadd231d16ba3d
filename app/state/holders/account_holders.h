/*
 * Declares the holders that views reach while an account is open. Two macro lists name the
 * holders, and each use of a list with another X generates properties, getters or fields from it,
 * so these can't drift apart. The window's holders are shared with whoever made them, while those
 * of the account are made here. The action objects are plain members built on top of both.
 */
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

/// The state holders that live as long as the window. Views take them by these names from WindowHolders, and
/// from AccountHolders, too.
// clang-format off
#define ORVO_WINDOW_HOLDERS(X) \
  X(PowerSyncCubit,          session) \
  X(NavigationCubit,         navigation) \
  X(DetailPaneCubit,         detailPane) \
  X(TranscriptFontSizeCubit, transcriptFontSize) \
  X(TimelineExpandedCubit,   timelineExpanded) \
  X(AudioSettingsCubit,      audioSettings) \
  X(ThemeCubit,              theme) \
  X(OnboardingCubit,         onboarding)

/// Those of one open account. Each stands on some of those before it.
#define ORVO_ACCOUNT_HOLDERS(X) \
  X(AccountCubit,          account) \
  X(AnalyticsSettingCubit, analyticsSetting) \
  X(FolderCubit,           folders) \
  X(ContactCubit,          contacts) \
  X(TranscriptionCubit,    transcription) \
  X(RecordingCubit,        recordings) \
  X(MultitrackCubit,       multitrack) \
  X(TrashCubit,            trash) \
  X(SearchCubit,           search)
// clang-format on

/// The state holders that belong to one open account. They end with it, and the views that show them before
/// them.
class AccountHolders : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when an account is opened")
#define X(Holder, name) Q_PROPERTY(Holder* name READ name CONSTANT)
  ORVO_WINDOW_HOLDERS(X)
  ORVO_ACCOUNT_HOLDERS(X)
#undef X
  Q_PROPERTY(FolderActions* folderActions READ folderActions CONSTANT)
  Q_PROPERTY(ContactActions* contactActions READ contactActions CONSTANT)
  Q_PROPERTY(PodcastActions* podcastActions READ podcastActions CONSTANT)
  Q_PROPERTY(HomeSelection* selection READ selection CONSTANT)
  Q_PROPERTY(TrashActions* trashActions READ trashActions CONSTANT)
  Q_PROPERTY(HomeImports* imports READ imports CONSTANT)

 public:
  // Copies of this struct share the same cubits. WindowHolders keeps one and hands a copy to each
  // account, so the navigation and the settings outlast a change of account.
  struct Window {
#define X(Holder, name) std::shared_ptr<Holder> name = {};
    ORVO_WINDOW_HOLDERS(X)
#undef X
  };
  // The session must be set and have its database open: the initializers dereference it and build
  // repositories on its db().
  AccountHolders(Window window, AuthSession& auth, Preferences& preferences,
                 RecordingCubit::Services recordings);
  ~AccountHolders() override;

  const Window& window() const { return window_; }
// For example, the entry for theme becomes a getter theme() that returns a ThemeCubit pointer. The
// pointer is borrowed: the shared pointer in window_ keeps its target alive.
#define X(Holder, name) \
  Holder* name() const { return window_.name.get(); }
  ORVO_WINDOW_HOLDERS(X)
#undef X
#define X(Holder, name) \
  Holder* name() const { return name##_.get(); }
  ORVO_ACCOUNT_HOLDERS(X)
#undef X
  std::shared_ptr<AccountCubit> sharedAccount() const { return account_; }
  // Shares ownership, so the cubit stays in memory while a caller holds it. It is closed all the
  // same when this object ends.
  std::shared_ptr<ContactCubit> sharedContacts() const { return contacts_; }
  ContactActions* contactActions() { return &contactActions_; }
  FolderActions* folderActions() { return &folderActions_; }
  PodcastActions* podcastActions() { return &podcastActions_; }
  HomeSelection* selection() { return &selection_; }
  TrashActions* trashActions() { return &trashActions_; }
  HomeImports* imports() { return &imports_; }
  TelemetryService& telemetry() { return telemetry_; }

 private:
  // Must stay the first member: telemetry_ and the holders below read window_.session while they
  // are made.
  const Window window_;
  // The user is asked for through the session at each call and not stored. The lambda captures
  // this object, so it may only run while this object lives.
  TelemetryService telemetry_{window_.session->db(), [this] { return window_.session->getUserId(); }};
// The fields follow the order of the list, so moving an entry changes when its holder is made.
// TrashCubit, for one, needs recordings_ and contacts_ to exist already.
#define X(Holder, name) const std::shared_ptr<Holder> name##_;
  ORVO_ACCOUNT_HOLDERS(X)
#undef X
  FolderActions folderActions_;
  // Stands before the contact, podcast and trash actions, which are made with it, and is therefore
  // destroyed after them.
  HomeSelection selection_;
  ContactActions contactActions_;
  PodcastActions podcastActions_;
  TrashActions trashActions_;
  HomeImports imports_;
  PodcastSyncNotifications notifications_;
};
