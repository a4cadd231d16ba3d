/*
 * Decides what Home's right pane shows, by taking the first rule that fits. Pages pushed on top
 * win, then the sections with a page of their own, then the selected recording, then the selected
 * contact. What remains is the invitation to import or an empty page. Each rule also gives the key
 * by which views tell one page from another.
 */
#include "app/state/home/detail_page.h"

#include <algorithm>

namespace {

// The prefix keeps a pushed page apart from a selected one: recording r1 has the key
// override-rec-r1 here, but podcast-r1 when it is selected in the list.
DetailPage pushedPage(const DetailOverride& top) {
  if (const auto* recording = std::get_if<Recording>(&top))
    return {.kind = DetailPageKind::Recording,
            .recording = *recording,
            .canGoBack = true,
            .key = "override-rec-" + recording->id};
  const auto& contact = std::get<Contact>(top);
  return {.kind = DetailPageKind::Contact,
          .contact = contact,
          .canGoBack = true,
          .key = "override-contact-" + contact.id};
}

// An item that isn't in the table, or none at all, gives an Empty page. Its key still starts with
// profile-, so it doesn't equal the default page.
DetailPage settingsPage(const QString& item) {
  static const QHash<QString, DetailPageKind> kinds = {
      {"account", DetailPageKind::Account},     {"appearance", DetailPageKind::Appearance},
      {"audio", DetailPageKind::Audio},         {"local_storage", DetailPageKind::LocalStorage},
      {"storage", DetailPageKind::PlanStorage}, {"language", DetailPageKind::Language},
      {"privacy", DetailPageKind::Privacy}};
  return {.kind = kinds.value(item, DetailPageKind::Empty), .key = "profile-" + item};
}

// Revision 0 means that the library hasn't been read yet. Without that test the drop zone would
// show during loading, since none_of is true for an empty list.
bool showsImportDropZone(const NavigationState& navigation, const SharedList<Recording>& recordings) {
  const auto isSelectable = [&](const Recording& each) { return navigation.selects(each); };
  return navigation.selectsRecordings() && recordings.revision() != 0 &&
         std::ranges::none_of(recordings, isSelectable);
}

}  // namespace

DetailPage DetailPage::of(const NavigationState& navigation, const DetailPaneStack& pushed,
                          const RecordingState& recordings, const std::optional<Contact>& selectedContact) {
  // The last override is the topmost page.
  if (!pushed.overrides.empty()) return pushedPage(pushed.overrides.back());
  if (navigation.section == NavigationSection::Multitrack)
    return {.kind = DetailPageKind::Multitrack, .key = "multitrack"};
  if (navigation.section == NavigationSection::Profile)
    return settingsPage(navigation.profileItem.value_or(QString()));
  if (const auto& selected = recordings.selectedPodcast)
    return {.kind = DetailPageKind::Recording, .recording = *selected, .key = "podcast-" + selected->id};
  if (selectedContact)
    return {.kind = DetailPageKind::Contact,
            .contact = *selectedContact,
            .key = "contact-" + selectedContact->id};
  // Keeps the default key, so only the kind sets it apart from the empty page.
  if (showsImportDropZone(navigation, recordings.watchedPodcasts))
    return {.kind = DetailPageKind::ImportDropZone};
  return {};
}
