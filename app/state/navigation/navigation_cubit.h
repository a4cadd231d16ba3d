#pragma once

#include "app/state/navigation/navigation_state.h"
#include "core/state/cubit.h"

/// Which section of the home screen is shown. Lives as long as the window.
class NavigationCubit : public Cubit<NavigationState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(NavigationSections::Value section READ section NOTIFY stateChanged)
  Q_PROPERTY(QString folderId READ folderId NOTIFY stateChanged)
  Q_PROPERTY(bool listsRecordings READ listsRecordings NOTIFY stateChanged)
  Q_PROPERTY(QString profileItem READ profileItem NOTIFY stateChanged)

 public:
  NavigationSection section() const { return state().section; }
  QString folderId() const { return state().folderId.value_or(QString()); }
  QString profileItem() const { return state().profileItem.value_or(QString()); }
  bool listsRecordings() const { return state().listsRecordings(); }
  bool isOnPodcasts() const { return state().section == NavigationSection::Podcasts; }

  Q_INVOKABLE void navigateToPodcasts() { publish({NavigationSection::Podcasts}); }
  Q_INVOKABLE void navigateToMultitrack() { publish({NavigationSection::Multitrack}); }
  Q_INVOKABLE void navigateToFolder(const QString& folderId) {
    publish({NavigationSection::Folder, folderId});
  }
  Q_INVOKABLE void navigateToContacts() { publish({NavigationSection::Contacts}); }
  Q_INVOKABLE void navigateToRecentlyDeleted() { publish({NavigationSection::RecentlyDeleted}); }
  Q_INVOKABLE void navigateToProfile() {
    publish({NavigationSection::Profile, {}, QStringLiteral("account")});
  }
  /// Does nothing outside the profile.
  Q_INVOKABLE void selectProfileMenuItem(const QString& item);

  /// Goes to the podcasts to see the recording that is already selected there.
  Q_INVOKABLE void showSelectedPodcast();
  /// Goes to a folder to see the recording that is already selected there.
  void showSelectedPodcastIn(const QString& folderId);
  /// Whether the home screen should keep its selection this time instead of taking the first recording.
  bool takeKeepPodcastSelection() { return std::exchange(keepSelection_, false); }

 private:
  bool keepSelection_ = false;
};
