#include "app/state/home/detail_page.h"

#include <algorithm>

DetailPage DetailPage::of(const NavigationState& navigation, const DetailPaneStack& pushed,
                          const RecordingState& recordings) {
  if (!pushed.overrides.empty()) {
    const auto* recording = std::get_if<Recording>(&pushed.overrides.back());
    if (!recording) return {.canGoBack = true, .key = "override"};
    return {DetailPageKind::Recording, *recording, true, "override-rec-" + recording->id};
  }
  if (navigation.section == NavigationSection::Multitrack || navigation.section == NavigationSection::Profile)
    return {.key = navigationSectionName(navigation.section)};
  if (const auto& selected = recordings.selectedPodcast)
    return {DetailPageKind::Recording, *selected, false, "podcast-" + selected->id};
  const bool takesFiles =
      navigation.section == NavigationSection::Podcasts || navigation.section == NavigationSection::Folder;
  const bool hasRecordings = std::any_of(
      recordings.watchedPodcasts.begin(), recordings.watchedPodcasts.end(),
      [&](const Recording& each) { return !navigation.folderId || each.folderId == navigation.folderId; });
  if (takesFiles && !hasRecordings) return {.kind = DetailPageKind::ImportDropZone};
  return {};
}
