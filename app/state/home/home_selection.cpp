#include "app/state/home/home_selection.h"

#include "app/state/selection/selection_modifiers.h"

namespace {
void call(const std::function<void()>& function) {
  if (function) function();
}
}  // namespace

HomeSelection::HomeSelection(Holders holders, OtherSections others)
    : holders_(std::move(holders)), others_(std::move(others)) {
  connect(holders_.navigation.get(), &CubitBase::stateChanged, this, &HomeSelection::sectionChanged);
  connect(holders_.recordings.get(), &CubitBase::stateChanged, this, &HomeSelection::recordingsChanged);
  for (CubitBase* holder : std::initializer_list<CubitBase*>{
           holders_.navigation.get(), holders_.recordings.get(), holders_.detailPane.get()})
    connect(holder, &CubitBase::stateChanged, this, &HomeSelection::updatePage);
  recordingsChanged();
  updatePage();
}

void HomeSelection::updatePage() {
  auto page = DetailPage::of(holders_.navigation->state(), holders_.detailPane->state(),
                             holders_.recordings->state());
  if (page == page_) return;
  page_ = std::move(page);
  Q_EMIT pageChanged();
}

void HomeSelection::sectionChanged() {
  const NavigationState shown = holders_.navigation->state();
  RecordingCubit& recordings = *holders_.recordings;
  const bool keepsSelection = holders_.navigation->takeKeepPodcastSelection();
  if (shown.section != NavigationSection::Multitrack) call(others_.pauseMultitrack);
  holders_.detailPane->clear();
  if (shown.section == NavigationSection::RecentlyDeleted) return call(others_.selectInTrash);
  call(others_.clearContact);
  if (keepsSelection && recordings.state().find(recordings.selectedPodcast().id)) return;
  recordings.resetSelectedPodcast();
  if (shown.section == NavigationSection::Podcasts)
    selectFirst();
  else if (shown.section == NavigationSection::Folder && shown.folderId)
    selectFirst(*shown.folderId);
  else if (shown.section == NavigationSection::Contacts)
    call(others_.selectFirstContact);
}

void HomeSelection::recordingsChanged() {
  const RecordingState& state = holders_.recordings->state();
  const bool hadRecordings = std::exchange(hadRecordings_, !state.watchedPodcasts.isEmpty());
  if (!hadRecordings && hadRecordings_ && !state.selectedPodcast && holders_.navigation->isOnPodcasts())
    selectFirst();
}

void HomeSelection::selectFirst(const QString& folderId) {
  for (const Recording& recording : holders_.recordings->state().watchedPodcasts)
    if (folderId.isEmpty() || recording.folderId == folderId) return select(Recording(recording));
}

void HomeSelection::select(const Recording& recording, bool byUser) {
  const QString id = recording.id;
  holders_.recordings->selectPodcastForDetails(recording, byUser);
  holders_.recordings->watchRecording(id);
}

void HomeSelection::clickRecording(const Recording& recording, PodcastRows* list) {
  const bool isAdditive = SelectionModifiers::isAdditive();
  if (isAdditive || SelectionModifiers::isRange())
    return holders_.recordings->togglePodcastMultiSelection(recording, isAdditive, list->ids());
  call(others_.clearContact);
  holders_.detailPane->clear();
  select(recording, true);
  if (holders_.navigation->section() == NavigationSection::Multitrack)
    holders_.navigation->showSelectedPodcast();
}

void HomeSelection::openRecording(const Recording& recording) {
  call(others_.clearContact);
  holders_.detailPane->clear();
  select(recording, true);
  holders_.navigation->showSelectedPodcast();
}
