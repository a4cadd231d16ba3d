#include "app/state/home/podcast_rows.h"

#include "app/state/selection/multi_selection.h"

namespace {
constexpr int kInSelection = Qt::UserRole + 1;
}

void PodcastRows::componentComplete() {
  connect(recordings_, &CubitBase::stateChanged, this, &PodcastRows::followLibrary);
  followLibrary();
}

QVariant PodcastRows::data(const QModelIndex& index, int role) const {
  if (role == kInSelection) return selected_.contains(rows()[index.row()].id);
  return KeyedListModel::data(index, role);
}

QHash<int, QByteArray> PodcastRows::roleNames() const {
  auto names = KeyedListModel::roleNames();
  names.insert(kInSelection, "inSelection");
  return names;
}

void PodcastRows::followLibrary() {
  // The library tells of selections and imports far more often than of the list.
  if (recordings_->state().watchedPodcasts.revision() != shownRevision_) showRecordings();
  showSelection();
}

void PodcastRows::showRecordings() {
  const SharedList<Recording> all = recordings_->state().watchedPodcasts;
  std::vector<Recording> shown;
  if (folderId_.isEmpty())
    shown = all.items();
  else
    std::ranges::copy_if(all, std::back_inserter(shown),
                         [this](const Recording& each) { return each.folderId == folderId_; });
  const bool wasEmpty = isEmpty();
  shownRevision_ = all.revision();
  assign(std::move(shown));
  if (isEmpty() != wasEmpty) Q_EMIT isEmptyChanged();
}

void PodcastRows::showSelection() {
  QStringList ids = recordings_->selectedPodcastIds();
  if (ids == selectedIds_) return;
  const bool isOther = ids.value(0) != selectedIds_.value(0);
  selectedIds_ = std::move(ids);
  selected_ = QSet<QString>(selectedIds_.begin(), selectedIds_.end());
  // Only the cards that exist ask again.
  if (!rows().empty()) Q_EMIT dataChanged(index(0), index(rowCount() - 1), {kInSelection});
  if (!isOther) return;
  const auto row = std::ranges::find(rows(), selectedIds_.value(0), &Recording::id);
  if (row != rows().end()) Q_EMIT selected(int(row - rows().begin()));
}

QStringList PodcastRows::ids() const { return idsOf(rows()); }
