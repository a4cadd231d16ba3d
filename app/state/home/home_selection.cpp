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
  if (shown.section == NavigationSection::Contacts) return call(others_.selectFirstContact);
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

void HomeSelection::replaceSelected(const Recording* next) {
  const auto recording = next ? std::optional(*next) : std::nullopt;
  holders_.detailPane->clear();
  if (!recording) return holders_.recordings->resetSelectedPodcast();
  call(others_.clearContact);
  select(*recording);
}
