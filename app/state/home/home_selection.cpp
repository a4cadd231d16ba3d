#include "app/state/home/home_selection.h"

#include "app/state/selection/selection_modifiers.h"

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

void HomeSelection::clearContact() {
  if (others_.people) others_.people->clearSelection();
}

void HomeSelection::sectionChanged() {
  const NavigationState shown = holders_.navigation->state();
  RecordingCubit& recordings = *holders_.recordings;
  const bool keepsSelection = holders_.navigation->takeKeepPodcastSelection();
  if (others_.multitrack && shown.section != NavigationSection::Multitrack) others_.multitrack->pause();
  holders_.detailPane->clear();
  if (others_.trash && shown.section == NavigationSection::RecentlyDeleted)
    return others_.trash->selectFirst();
  clearContact();
  if (keepsSelection && recordings.state().find(recordings.selectedPodcast().id)) return;
  recordings.resetSelectedPodcast();
  if (others_.people && shown.section == NavigationSection::Contacts) others_.people->selectFirst();
  selectFirst();
}

void HomeSelection::recordingsChanged() {
  const bool wasEmpty = std::exchange(isEmpty_, firstShown() == nullptr);
  if (wasEmpty && !isEmpty_ && !holders_.recordings->hasSelectedPodcast()) selectFirst();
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

void HomeSelection::clickRecording(const Recording& recording, PodcastRows* list) {
  const bool isAdditive = SelectionModifiers::isAdditive();
  if (isAdditive || SelectionModifiers::isRange())
    return holders_.recordings->togglePodcastMultiSelection(recording, isAdditive, list->ids());
  clearContact();
  holders_.detailPane->clear();
  select(recording, true);
  if (holders_.navigation->section() == NavigationSection::Multitrack)
    holders_.navigation->showSelectedPodcast();
}

void HomeSelection::openRecording(const Recording& recording) {
  clearContact();
  holders_.detailPane->clear();
  select(recording, true);
  holders_.navigation->showSelectedPodcast();
}

void HomeSelection::replaceSelected(const Recording* next) {
  const auto recording = next ? std::optional(*next) : std::nullopt;
  holders_.detailPane->clear();
  if (!recording) return holders_.recordings->resetSelectedPodcast();
  clearContact();
  select(*recording);
}

void HomeSelection::clear() {
  holders_.recordings->resetSelectedPodcast();
  clearContact();
  holders_.detailPane->clear();
}
