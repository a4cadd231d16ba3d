/*
 * Keeps the selection consistent across recordings, people and the trash, and derives the right
 * pane's page from it. State holders report changes by signal; the handlers compare the new state
 * with what is remembered here and adjust the selection, and updatePage() computes the page anew.
 * Clicks and the open methods clear the detail pane as they select, so no older page covers the
 * result. A removal takes two calls: removalOf() notes the situation before the items go, and
 * removed() chooses the successor afterwards. Selecting changes the holders and so leads back into
 * the handlers, which is why they store the new state before they act on it.
 */
#include "app/state/home/home_selection.h"

#include "app/state/selection/multi_selection.h"
#include "app/state/selection/selection_modifiers.h"
#include "core/waiting/failure.h"

namespace {

// Compares ids and their order, nothing else: a renamed recording leaves the trash the same, while
// an item that came, went or moved makes it different.
bool showSameItems(const TrashState& one, const TrashState& other) {
  return std::ranges::equal(one.recordings, other.recordings, {}, &Recording::id, &Recording::id) &&
         std::ranges::equal(one.contacts, other.contacts, {}, &Contact::id, &Contact::id);
}

/// What a list shows, when a click with Ctrl or Shift joins what is selected there. What has left the list is
/// no part of that, though its page may still be shown.
std::optional<QStringList> joinedBy(const QString& selected, const std::function<QStringList()>& listed) {
  // A plain click gives nullopt before `listed` is called, so the list isn't built for it. The
  // callers take nullopt as the order to select just the clicked item.
  if (!SelectionModifiers::isAdditive() && !SelectionModifiers::isRange()) return std::nullopt;
  const QStringList ids = listed();
  return ids.contains(selected) ? std::optional(ids) : std::nullopt;
}

}  // namespace

HomeSelection::HomeSelection(Holders holders, std::shared_ptr<MultitrackCubit> multitrack)
    : holders_(std::move(holders)), multitrack_(std::move(multitrack)) {
  const auto& [navigation, detailPane, recordings, contacts, trash] = holders_;
  connect(navigation.get(), &CubitBase::stateChanged, this, &HomeSelection::sectionChanged);
  connect(recordings.get(), &CubitBase::stateChanged, this, &HomeSelection::recordingsChanged);
  connect(contacts.get(), &CubitBase::stateChanged, this, &HomeSelection::contactsChanged);
  connect(trash.get(), &CubitBase::stateChanged, this, &HomeSelection::trashChanged);
  connect(multitrack_.get(), &MultitrackCore::stepped, this, &HomeSelection::followMix);
  connect(multitrack_.get(), &CubitBase::stateChanged, this, &HomeSelection::leaveDeletedTracks);
  connect(recordings.get(), &CubitBase::stateChanged, this, &HomeSelection::followMix);
  // Connected last because Qt calls directly connected slots in the order of connection: the
  // handlers above have adjusted the selection by the time the page is computed. The trash is
  // missing here since DetailPage::of() takes nothing from it.
  for (CubitBase* holder : std::initializer_list<CubitBase*>{navigation.get(), recordings.get(),
                                                             contacts.get(), detailPane.get()})
    connect(holder, &CubitBase::stateChanged, this, &HomeSelection::updatePage);
  // The holders may be filled already, and no signal would tell of that. As isEmpty_ starts as
  // true and hasPeople_ as false, existing items count as having just arrived, and the first one
  // can be selected.
  recordingsChanged();
  contactsChanged();
  trashChanged();
  updatePage();
}

// An empty selection doesn't overwrite the noted one. If recording "a" is deleted and its
// selection reset before the trash reports the change, trashChanged() still learns here that "a"
// was selected and can find what follows it.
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
  // Replaced before the pause and the signal, because followMix() and leaveDeletedTracks() read
  // page_ and may run as a consequence of either.
  page_ = std::move(page);
  // A track that plays would lose its controls. A page over Home has its own.
  if (!multitrack_->isEditorOpen()) launch(multitrack_->pause(), "Pausing a preparation's tracks");
  Q_EMIT pageChanged();
}

void HomeSelection::sectionChanged() {
  const NavigationState shown = holders_.navigation->state();
  RecordingCubit& recordings = *holders_.recordings;
  const bool keepsSelection = holders_.navigation->takeKeepPodcastSelection();
  holders_.detailPane->clear();
  // Has to come after the pane is cleared: that may run noteSelection() while the section is the
  // trash already but the selection is still the former section's. Such an item, or one from an
  // earlier visit, must not count as selected in the trash.
  selectedInTrash_ = {};
  if (shown.section == NavigationSection::RecentlyDeleted)
    return selectInTrash(resolveTrashSelection(holders_.trash->state(), nullptr, {}));
  holders_.contacts->resetSelectedContact();
  // openRecording() selects first and changes the section afterwards. With the flag set that
  // selection survives, provided that the library still has the recording; otherwise the section
  // starts over with its first item.
  if (keepsSelection && recordings.state().find(recordings.selectedPodcast().id)) return;
  recordings.resetSelectedPodcast();
  if (shown.section == NavigationSection::Contacts && hasPeople_)
    return select(Contact(holders_.contacts->contacts().first()));
  selectFirst();
}

void HomeSelection::recordingsChanged() {
  // Acts on the step from an empty list to a filled one. When the first recording arrives,
  // wasEmpty is true and isEmpty_ becomes false, so it is selected; for a second one wasEmpty is
  // false and the selection stays. The exchange precedes the selecting, so a nested call doesn't
  // select again.
  const bool wasEmpty = std::exchange(isEmpty_, firstShown() == nullptr);
  if (wasEmpty && !isEmpty_ && !holders_.recordings->hasSelectedPodcast()) selectFirst();
  deselectUnlisted();
}

void HomeSelection::deselectUnlisted() {
  // Concerns a selection of several. A single selected recording that leaves the list keeps its
  // page.
  if (!holders_.recordings->additionalSelectedPodcastIds().isEmpty())
    holders_.recordings->deselectUnlisted(listedRecordings());
}

void HomeSelection::contactsChanged() {
  const QList<Contact>& people = holders_.contacts->contacts();
  // The operands are evaluated from left to right: the exchange gives the old value, then
  // hasPeople_ is read with the new one. The result is true just for the change from nobody to
  // somebody.
  const bool isFirst = !std::exchange(hasPeople_, !people.isEmpty()) && hasPeople_;
  if (isFirst && holders_.navigation->section() == NavigationSection::Contacts &&
      !holders_.contacts->hasSelectedContact())
    select(Contact(people.first()));

  const QList<Contact> before = std::exchange(listedPeople_, people);
  // A cheap test whether both lists still share one buffer. Equal lists in different buffers pass
  // it too, and peopleChanged() then finds nobody gone.
  if (!before.isSharedWith(people)) peopleChanged(before, people);
}

void HomeSelection::peopleChanged(const QList<Contact>& before, const QList<Contact>& now) {
  // From [a, b, c] to [a, c] leaves "b" as gone; arrivals don't matter. In other sections the
  // people aren't what is listed, so an empty list is passed and removalOf() takes the section's
  // own.
  const QStringList visible = idsOf(before), present = idsOf(now);
  const QSet<QString> staying(present.begin(), present.end());
  QStringList gone = visible;
  gone.removeIf([&](const QString& id) { return staying.contains(id); });
  const bool areListed = holders_.navigation->section() == NavigationSection::Contacts;
  if (!gone.isEmpty())
    launch(removedElsewhere(removalOf(gone, areListed ? visible : QStringList())),
           "Closing the pages of people who are gone");
}

Task<> HomeSelection::removedElsewhere(Removal people) {
  const QPointer<HomeSelection> self(this);
  const auto contacts = holders_.contacts;
  QStringList gone;
  // Missing from one list isn't proof of a deletion, so whoever can still be read is dropped from
  // the removal. Its place was noted before these waits, which lets removed() notice that the user
  // has gone elsewhere meanwhile.
  for (const QString& id : people.ids)
    if (!co_await contacts->read(id)) gone << id;
  people.ids = gone;
  if (self && !gone.isEmpty()) removed(people);
}

void HomeSelection::trashChanged() {
  const TrashState now = holders_.trash->state();
  if (showSameItems(now, trash_)) return;
  // Stored before anything is selected, so that a nested call sees the same items and returns at
  // once.
  const TrashState before = std::exchange(trash_, now);
  if (holders_.navigation->section() != NavigationSection::RecentlyDeleted)
    return peopleChanged(before.contacts, now.contacts);
  TrashSelection next = resolveTrashSelection(now, &before, selectedInTrash_);
  const bool isSelected =
      holders_.recordings->hasSelectedPodcast() || holders_.contacts->hasSelectedContact();
  // Keeping makes no sense when nothing is selected, so the choice is made again as if the trash
  // had just been opened.
  if (next.kind == TrashSelection::Keep && !isSelected) next = resolveTrashSelection(now, nullptr, {});
  selectInTrash(next);
  deselectUnlisted();
}

void HomeSelection::followMix() {
  const auto& tracks = multitrack_->state().selected;
  if (page_.kind != DetailPageKind::Multitrack || multitrack_->isEditorOpen() || !tracks) return;
  // A mix may name its recording before the library holds it. Nothing is found then, and the
  // library's next change calls this again. The recording is copied for openRecording(), since the
  // pointer leads into a state that selecting may replace.
  const Recording* mixed = holders_.recordings->state().find(tracks->recordingId.value_or(QString()));
  // Selecting it leads here again.
  if (mixed && mixed->id != holders_.recordings->selectedPodcast().id) openRecording(Recording(*mixed));
}

void HomeSelection::leaveDeletedTracks() {
  const MultitrackState& tracks = multitrack_->state();
  if (page_.kind != DetailPageKind::Multitrack || multitrack_->isEditorOpen()) return;
  // Remembered while they are selected: once deleted, they are no longer the selection, and this
  // id is all that tells which tracks the page showed.
  if (tracks.selected) shownTracks_ = tracks.selected->id;
  const bool areListed =
      std::ranges::count(tracks.preparations, shownTracks_, &MultitrackPreparation::id) > 0;
  // Having no selection isn't enough to leave. With "a" shown last and [a, b] listed, the page
  // waits; when the list is [b] and nothing is busy or being opened, "a" is gone and "b" opens.
  if (tracks.selected || tracks.busy || areListed || shownTracks_.isEmpty() || !awaited_.isEmpty()) return;
  // Emptied before moving on, so that further state changes stop at the check above instead of
  // opening something again.
  shownTracks_.clear();
  const auto next = std::ranges::find_if(tracks.preparations,
                                         [](const MultitrackPreparation& each) { return !each.recordingId; });
  if (next != tracks.preparations.end())
    openPreparation(MultitrackPreparation(*next));
  else
    holders_.navigation->navigateToPodcasts();
}

void HomeSelection::selectInTrash(const TrashSelection& next) {
  if (next.kind == TrashSelection::Keep) return;
  if (next.kind == TrashSelection::Clear) {
    holders_.recordings->resetSelectedPodcast();
    return holders_.contacts->resetSelectedContact();
  }
  // A page lying over the item is closed when another item takes its place, but stays when the
  // selection is merely set anew.
  if (next.isReplacement) holders_.detailPane->clear();
  if (const auto* recording = std::get_if<Recording>(&next.item)) {
    holders_.contacts->resetSelectedContact();
    select(*recording);
  } else {
    select(std::get<Contact>(next.item));
  }
}

// The result points into the library's state and holds until that changes, so selectFirst() copies
// the recording before selecting it.
const Recording* HomeSelection::firstShown() const {
  const NavigationState& shown = holders_.navigation->state();
  if (!shown.selectsRecordings()) return nullptr;
  for (const Recording& recording : holders_.recordings->state().watchedPodcasts)
    if (shown.selects(recording)) return &recording;
  return nullptr;
}

void HomeSelection::selectFirst() {
  const Recording* first = firstShown();
  isEmpty_ = !first;
  if (first) select(Recording(*first));
}

void HomeSelection::select(const Recording& recording, bool byUser) {
  // Taken before selecting, because `recording` may refer to data that the selection replaces.
  // Unlike the overload for people, this one doesn't reset the other kind; callers do so where a
  // person may be selected, since shownId() prefers the person.
  const QString id = recording.id;
  holders_.recordings->selectPodcastForDetails(recording, byUser);
  holders_.recordings->watchRecording(id);
}

void HomeSelection::select(const Contact& contact) {
  holders_.recordings->resetSelectedPodcast();
  holders_.contacts->selectContact(contact);
}

void HomeSelection::clickContact(const Contact& contact) {
  const auto listed = joinedBy(holders_.contacts->selectedContact().id, [this] {
    const bool isInTrash = holders_.navigation->section() == NavigationSection::RecentlyDeleted;
    return idsOf(isInTrash ? holders_.trash->state().contacts : holders_.contacts->contacts());
  });
  if (!listed) return choose(contact);
  holders_.contacts->toggleContactMultiSelection(contact, SelectionModifiers::isAdditive(), *listed);
}

void HomeSelection::clickRecording(const Recording& recording, PodcastRows* list) {
  const auto listed = joinedBy(holders_.recordings->selectedPodcast().id,
                               [&] { return list ? list->ids() : listedRecordings(); });
  if (!listed) return choose(recording);
  holders_.recordings->togglePodcastMultiSelection(recording, SelectionModifiers::isAdditive(), *listed);
}

void HomeSelection::choose(const Recording& recording) {
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
  select(recording, true);
  // Recordings can be clicked beside the preparations too, but that section's page shows tracks.
  // Leaving it makes the chosen recording visible.
  if (holders_.navigation->section() == NavigationSection::Multitrack)
    holders_.navigation->showSelectedPodcast();
}

void HomeSelection::choose(const Contact& contact) {
  holders_.detailPane->clear();
  select(contact);
}

QString HomeSelection::shownId() const {
  // The preparation being opened wins over the one still selected, so that another arrow key
  // counts from where the user is heading.
  if (holders_.navigation->section() == NavigationSection::Multitrack)
    return awaited_.isEmpty() ? multitrack_->selected().id : awaited_;
  const QString person = holders_.contacts->selectedContact().id;
  return person.isEmpty() ? holders_.recordings->selectedPodcast().id : person;
}

void HomeSelection::selectBeside(int places, PodcastRows* list) {
  const TrashState& trash = holders_.trash->state();
  const bool isInTrash = holders_.navigation->section() == NavigationSection::RecentlyDeleted;
  const QList<Contact> people = isInTrash ? trash.contacts : holders_.contacts->contacts();
  const QStringList ids =
      list ? list->keys() : (isInTrash ? idsOf(trash.recordings) : QStringList()) + idsOf(people);
  const qsizetype from = ids.indexOf(shownId());
  // An unknown start leads to the first item. Otherwise the target stays within the list: with 5
  // ids, one place down from index 4 gives 5, is clamped to 4, equals the start and changes
  // nothing.
  const qsizetype to = from < 0 ? 0 : std::clamp<qsizetype>(from + places, 0, ids.size() - 1);
  if (ids.isEmpty() || to == from) return;
  if (list) {
    // keys() has one entry for each row in the same order, so an index into `ids` is also a row.
    // Copied, as choosing may rebuild the rows.
    const LibraryItem next = list->rows()[size_t(to)];
    return next.isPreparation() ? openPreparation(next.preparation) : choose(next.recording);
  }
  // Without `list`, the trash's recordings stand before its people. With 3 recordings and 2
  // people, index 4 is people[1]. Outside the trash this is 0 and the index is the person's own.
  const qsizetype recordings = ids.size() - people.size();
  if (to < recordings)
    choose(Recording(trash.recordings[size_t(to)]));
  else
    choose(Contact(people[to - recordings]));
}

// ---- Showing things

void HomeSelection::openRecording(const Recording& recording) {
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
  select(recording, true);
  holders_.navigation->showSelectedPodcast();
}

void HomeSelection::openPerson(const Contact& contact) {
  // The section comes first: its change selects the first person, and the wanted one has to be
  // selected after that.
  holders_.navigation->navigateToContacts();
  holders_.detailPane->clear();
  select(contact);
}

void HomeSelection::openFolder(const QString& folderId) {
  holders_.navigation->navigateToFolder(folderId);
  holders_.detailPane->clear();
}

void HomeSelection::openPreparation(const MultitrackPreparation& preparation) {
  if (multitrack_->isBusy()) return;
  holders_.navigation->navigateToMultitrack();
  holders_.detailPane->clear();
  launch(selectPreparation(preparation), "opening a preparation");
}

Task<> HomeSelection::selectPreparation(MultitrackPreparation preparation) {
  const QPointer self(this);
  awaited_ = preparation.id;
  const auto failure = co_await failureOf(multitrack_->select(preparation));
  // If "b" was asked for while "a" was loading, awaited_ is "b" by now and must stay when "a"
  // finishes. The failure is held back until here, so a preparation that can't be opened doesn't
  // remain awaited.
  if (self && awaited_ == preparation.id) awaited_.clear();
  if (failure) std::rethrow_exception(failure);
}

void HomeSelection::personSaved(const Contact& contact) {
  const bool isListShown =
      holders_.navigation->section() == NavigationSection::Contacts && !holders_.detailPane->isNotEmpty();
  if (isListShown) select(contact);
}

// ---- Removing things

QStringList HomeSelection::shownIds() const {
  const bool arePeople = holders_.navigation->section() == NavigationSection::Contacts;
  return arePeople ? idsOf(holders_.contacts->contacts()) : listedRecordings();
}

QStringList HomeSelection::listedRecordings() const {
  const NavigationState& shown = holders_.navigation->state();
  if (shown.section == NavigationSection::RecentlyDeleted) return idsOf(holders_.trash->state().recordings);
  QStringList ids;
  for (const Recording& recording : holders_.recordings->state().watchedPodcasts)
    if (shown.selects(recording)) ids << recording.id;
  return ids;
}

HomeSelection::Removal HomeSelection::removalOf(const QStringList& ids, QStringList visible) const {
  if (visible.isEmpty()) visible = shownIds();
  const QString shown = shownId();
  const QSet<QString> going(ids.begin(), ids.end());
  const bool isListed = std::ranges::any_of(visible, [&](const QString& id) { return going.contains(id); });
  const NavigationState& place = holders_.navigation->state();
  // With something shown, it counts whether that goes: removing "b" affects the selection if "b"
  // is shown, but not if "a" is. With nothing shown, the selection may have been given up already,
  // so one listed item among those going is enough. Tracks are left to leaveDeletedTracks().
  return {.ids = ids,
          .place = place,
          .affectsSelection = place.section != NavigationSection::Multitrack &&
                              (shown.isEmpty() ? isListed : going.contains(shown)),
          .visible = visible};
}

QString HomeSelection::nextAfter(const Removal& removal) const {
  const QSet<QString> going(removal.ids.begin(), removal.ids.end());
  QStringList present = shownIds();
  present.removeIf([&](const QString& id) { return going.contains(id); });
  const QSet<QString> staying(present.begin(), present.end());
  QStringList visible = removal.visible;
  // Those going stay in to mark their position; others that vanished meanwhile are dropped. With
  // [a, b, c, d] as it was, "b" going and "c" gone too, the neighbour is looked for in [a, b, d].
  visible.removeIf([&](const QString& id) { return !going.contains(id) && !staying.contains(id); });
  const QString next = nextSelectionAfterRemoving(visible, going);
  // If no neighbour is found, the first item listed now is taken. value(0) gives an empty string
  // for an empty list.
  return next.isEmpty() ? present.value(0) : next;
}

void HomeSelection::removed(const Removal& removal) {
  holders_.detailPane->closePagesOf(removal.ids);
  const QString shown = shownId();
  // An empty selection doesn't count as moving on, since the removal itself may have cleared it.
  // Another place or another shown item does, and the user's choice then stands.
  const bool hasMovedOn =
      holders_.navigation->state() != removal.place || !(shown.isEmpty() || removal.ids.contains(shown));
  if (!removal.affectsSelection || hasMovedOn) return;
  const QString nextId = nextAfter(removal);
  if (removal.place.section == NavigationSection::Contacts) {
    const auto next = holders_.contacts->find(nextId);
    return next ? select(*next) : holders_.contacts->resetSelectedContact();
  }
  const Recording* next = holders_.recordings->state().find(nextId);
  return next ? select(Recording(*next)) : holders_.recordings->resetSelectedPodcast();
}

void HomeSelection::leftTrash(const QString& id) {
  // The id comes without its kind, so it is compared with both the page's recording and its
  // person.
  if (page_.recording.id != id && page_.contact.id != id) return;
  // The trash selects what follows by itself.
  if (holders_.navigation->section() != NavigationSection::RecentlyDeleted) {
    if (holders_.recordings->selectedPodcast().id == id) holders_.recordings->resetSelectedPodcast();
    if (holders_.contacts->selectedContact().id == id) holders_.contacts->resetSelectedContact();
  }
  holders_.detailPane->clear();
}

void HomeSelection::trashEmptied() {
  if (holders_.navigation->section() != NavigationSection::RecentlyDeleted) return;
  holders_.recordings->resetSelectedPodcast();
  holders_.contacts->resetSelectedContact();
  holders_.detailPane->clear();
}
