#include "app/state/home/home_selection.h"

#include "app/state/selection/multi_selection.h"
#include "app/state/selection/selection_modifiers.h"

namespace {

bool showSameItems(const TrashState& one, const TrashState& other) {
  return std::ranges::equal(one.recordings, other.recordings, {}, &Recording::id, &Recording::id) &&
         std::ranges::equal(one.contacts, other.contacts, {}, &Contact::id, &Contact::id);
}

}  // namespace

HomeSelection::HomeSelection(Holders holders, std::shared_ptr<MultitrackCubit> multitrack)
    : holders_(std::move(holders)), multitrack_(std::move(multitrack)) {
  const auto& [navigation, detailPane, recordings, contacts, trash] = holders_;
  connect(navigation.get(), &CubitBase::stateChanged, this, &HomeSelection::sectionChanged);
  connect(recordings.get(), &CubitBase::stateChanged, this, &HomeSelection::recordingsChanged);
  connect(contacts.get(), &CubitBase::stateChanged, this, &HomeSelection::contactsChanged);
  connect(trash.get(), &CubitBase::stateChanged, this, &HomeSelection::trashChanged);
  for (CubitBase* holder : std::initializer_list<CubitBase*>{navigation.get(), recordings.get(),
                                                             contacts.get(), detailPane.get()})
    connect(holder, &CubitBase::stateChanged, this, &HomeSelection::updatePage);
  recordingsChanged();
  contactsChanged();
  trashChanged();
  updatePage();
}

void HomeSelection::noteSelection() {
  const SelectedInTrash selected{holders_.recordings->selectedPodcast().id,
                                 holders_.contacts->selectedContact().id};
  if (holders_.navigation->section() == NavigationSection::RecentlyDeleted &&
      !(selected.recordingId.isEmpty() && selected.contactId.isEmpty()))
    selectedInTrash_ = selected;
}

void HomeSelection::updatePage() {
  noteSelection();
  auto page = DetailPage::of(holders_.navigation->state(), holders_.detailPane->state(),
                             holders_.recordings->state(), holders_.contacts->state().selectedContact);
  if (page == page_) return;
  page_ = std::move(page);
  Q_EMIT pageChanged();
}

void HomeSelection::sectionChanged() {
  const NavigationState shown = holders_.navigation->state();
  RecordingCubit& recordings = *holders_.recordings;
  const bool keepsSelection = holders_.navigation->takeKeepPodcastSelection();
  if (shown.section != NavigationSection::Multitrack)
    launch(multitrack_->pause(), "Ending a preparation's playback");
  holders_.detailPane->clear();
  selectedInTrash_ = {};
  if (shown.section == NavigationSection::RecentlyDeleted)
    return selectInTrash(resolveTrashSelection(holders_.trash->state(), nullptr, {}));
  holders_.contacts->resetSelectedContact();
  if (keepsSelection && recordings.state().find(recordings.selectedPodcast().id)) return;
  recordings.resetSelectedPodcast();
  if (shown.section == NavigationSection::Contacts && hasPeople_)
    return select(Contact(holders_.contacts->contacts().first()));
  selectFirst();
}

void HomeSelection::recordingsChanged() {
  const bool wasEmpty = std::exchange(isEmpty_, firstShown() == nullptr);
  if (wasEmpty && !isEmpty_ && !holders_.recordings->hasSelectedPodcast()) selectFirst();
}

void HomeSelection::contactsChanged() {
  const QList<Contact>& people = holders_.contacts->contacts();
  const bool isFirst = !std::exchange(hasPeople_, !people.isEmpty()) && hasPeople_;
  if (isFirst && holders_.navigation->section() == NavigationSection::Contacts &&
      !holders_.contacts->hasSelectedContact())
    select(Contact(people.first()));
}

void HomeSelection::trashChanged() {
  const TrashState now = holders_.trash->state();
  if (showSameItems(now, trash_)) return;
  const TrashState before = std::exchange(trash_, now);
  if (holders_.navigation->section() != NavigationSection::RecentlyDeleted) return;
  TrashSelection next = resolveTrashSelection(now, &before, selectedInTrash_);
  const bool isSelected =
      holders_.recordings->hasSelectedPodcast() || holders_.contacts->hasSelectedContact();
  if (next.kind == TrashSelection::Keep && !isSelected) next = resolveTrashSelection(now, nullptr, {});
  selectInTrash(next);
}

void HomeSelection::selectInTrash(const TrashSelection& next) {
  if (next.kind == TrashSelection::Keep) return;
  if (next.kind == TrashSelection::Clear) {
    holders_.recordings->resetSelectedPodcast();
    return holders_.contacts->resetSelectedContact();
  }
  if (next.isReplacement) holders_.detailPane->clear();
  if (const auto* recording = std::get_if<Recording>(&next.item)) {
    holders_.contacts->resetSelectedContact();
    select(*recording);
  } else {
    select(std::get<Contact>(next.item));
  }
}

const Recording* HomeSelection::firstShown() const {
  const NavigationState& shown = holders_.navigation->state();
  if (shown.section != NavigationSection::Podcasts && shown.section != NavigationSection::Folder)
    return nullptr;
  for (const Recording& recording : holders_.recordings->state().watchedPodcasts)
    if (!shown.folderId || recording.folderId == shown.folderId) return &recording;
  return nullptr;
}

void HomeSelection::selectFirst() {
  const Recording* first = firstShown();
  isEmpty_ = !first;
  if (first) select(Recording(*first));
}

void HomeSelection::select(const Recording& recording, bool byUser) {
  const QString id = recording.id;
  holders_.recordings->selectPodcastForDetails(recording, byUser);
  holders_.recordings->watchRecording(id);
}

void HomeSelection::select(const Contact& contact) {
  holders_.recordings->resetSelectedPodcast();
  holders_.contacts->selectContact(contact);
}

void HomeSelection::clickContact(const Contact& contact) {
  const bool isAdditive = SelectionModifiers::isAdditive();
  const bool isInTrash = holders_.navigation->section() == NavigationSection::RecentlyDeleted;
  if (isAdditive || SelectionModifiers::isRange())
    return holders_.contacts->toggleContactMultiSelection(
        contact, isAdditive,
        idsOf(isInTrash ? holders_.trash->state().contacts : holders_.contacts->contacts()));
  holders_.detailPane->clear();
  select(contact);
}

void HomeSelection::clickRecording(const Recording& recording, PodcastRows* list) {
  const bool isAdditive = SelectionModifiers::isAdditive();
  if (isAdditive || SelectionModifiers::isRange())
    return holders_.recordings->togglePodcastMultiSelection(
        recording, isAdditive, list ? list->ids() : idsOf(holders_.trash->state().recordings));
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
  select(recording, true);
  if (holders_.navigation->section() == NavigationSection::Multitrack)
    holders_.navigation->showSelectedPodcast();
}

void HomeSelection::openRecording(const Recording& recording) {
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
  select(recording, true);
  holders_.navigation->showSelectedPodcast();
}

void HomeSelection::replaceSelected(const Recording* next) {
  const auto recording = next ? std::optional(*next) : std::nullopt;
  holders_.detailPane->clear();
  holders_.contacts->resetSelectedContact();  // Somebody who was added as a speaker is selected, too.
  if (!recording) return holders_.recordings->resetSelectedPodcast();
  select(*recording);
}

void HomeSelection::trashEmptied() {
  if (holders_.navigation->section() != NavigationSection::RecentlyDeleted) return;
  holders_.recordings->resetSelectedPodcast();
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
}
