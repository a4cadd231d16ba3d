/*
 * Turns requests to move between the home screen's sections into published states, and sets a
 * flag, taken once, when a move should keep the current selection.
 */
#include "app/state/navigation/navigation_cubit.h"

#include "app/models/recording.h"

QString navigationSectionName(NavigationSection section) {
  // Indexed by the enum's value, so the order must match NavigationSections::Value.
  static const char* names[] = {"podcasts", "multitrack", "folder", "contacts", "recentlyDeleted", "profile"};
  return QString::fromLatin1(names[int(section)]);
}

bool NavigationState::selects(const Recording& recording) const {
  return selectsRecordings() && (!folderId || recording.folderId == folderId);
}

void NavigationCubit::selectProfileMenuItem(const QString& item) {
  if (section() != NavigationSection::Profile) return;
  update([&item](NavigationState& state) { state.profileItem = item; });
}

void NavigationCubit::showSelectedPodcast() {
  // Without a move, the flag would linger and affect a later one.
  if (isOnPodcasts()) return;
  keepSelection_ = true;
  navigateToPodcasts();
}

void NavigationCubit::showSelectedPodcastIn(const QString& folderId) {
  if (folderId == this->folderId()) return;
  keepSelection_ = true;
  navigateToFolder(folderId);
}
