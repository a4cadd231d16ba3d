/*
 * Merges the library's recordings with preparations that have no recording yet into one list of
 * rows, and keeps the selected ids beside it. Each state change leads through followLibrary(),
 * which rebuilds the rows if the library's revision or the preparations differ, and then compares
 * the selection. The rows come first because the selected item's position is looked up in them.
 */
#include "app/state/home/podcast_rows.h"

#include "app/state/selection/multi_selection.h"

namespace {

constexpr int kPreparation = Qt::UserRole + 1, kIsPreparation = Qt::UserRole + 2,
              kIsMultitrack = Qt::UserRole + 3, kInSelection = Qt::UserRole + 4;

QDateTime timeOf(const QString& stored) { return TimeFormatUtils::parseStored(stored).value_or(QDateTime()); }

/// Puts the preparations where they belong by the time of their last edit.
void insertByTime(std::vector<LibraryItem>& items, const QList<MultitrackPreparation>& preparations) {
  for (const MultitrackPreparation& preparation : preparations) {
    if (preparation.recordingId) continue;
    const QDateTime edited = timeOf(preparation.editedAt);
    // The binary search needs `items` ordered from newest to oldest, and each insertion keeps that
    // order for the next. Between recordings of 10:00 and 08:00, an edit at 09:00 lands in the
    // middle; at equal times the preparation goes below.
    const auto place = std::ranges::partition_point(items, [&](const LibraryItem& item) {
      return timeOf(item.isPreparation() ? item.preparation.editedAt : item.recording.createdAt) >= edited;
    });
    items.insert(place, {.preparation = preparation, .isMultitrack = preparation.sources.size() > 1});
  }
}

}  // namespace

// QML calls this once the properties are set. recordings_ must be there by then, while multitrack_
// may be null.
void PodcastRows::componentComplete() {
  connect(recordings_, &CubitBase::stateChanged, this, &PodcastRows::followLibrary);
  if (multitrack_) connect(multitrack_, &CubitBase::stateChanged, this, &PodcastRows::followLibrary);
  followLibrary();
}

QVariant PodcastRows::data(const QModelIndex& index, int role) const {
  const LibraryItem& item = rows()[index.row()];
  switch (role) {
    case kPreparation:
      return QVariant::fromValue(item.preparation);
    case kIsPreparation:
      return item.isPreparation();
    case kIsMultitrack:
      return item.isMultitrack;
    case kInSelection:
      return selected_.contains(item.key());
    default:
      return QVariant::fromValue(item.recording);
  }
}

QHash<int, QByteArray> PodcastRows::roleNames() const {
  auto names = KeyedListModel::roleNames();
  names.insert({{kPreparation, "preparation"},
                {kIsPreparation, "isPreparation"},
                {kIsMultitrack, "isMultitrack"},
                {kInSelection, "inSelection"}});
  return names;
}

void PodcastRows::followLibrary() {
  // The library tells of selections and imports far more often than of the list.
  if (recordings_->state().watchedPodcasts.revision() != shownRevision_ ||
      (multitrack_ && multitrack_->preparations() != shownPreparations_))
    showItems();
  showSelection();
}

void PodcastRows::showItems() {
  const SharedList<Recording> all = recordings_->state().watchedPodcasts;
  if (multitrack_) shownPreparations_ = multitrack_->preparations();
  // Preparations that became a recording get no row of their own, but still mark that recording as
  // made of several tracks.
  QSet<QString> ofSeveralTracks;
  for (const MultitrackPreparation& preparation : shownPreparations_)
    if (preparation.recordingId && preparation.sources.size() > 1)
      ofSeveralTracks << *preparation.recordingId;
  std::vector<LibraryItem> shown;
  shown.reserve(all.size() + shownPreparations_.size());
  for (const Recording& recording : all)
    if (folderId_.isEmpty() || recording.folderId == folderId_)
      shown.push_back({.recording = recording, .isMultitrack = ofSeveralTracks.contains(recording.id)});
  insertByTime(shown, shownPreparations_);
  const bool wasEmpty = isEmpty();
  // Noted before the rows are assigned, so that a call coming back during that finds the revision
  // current and doesn't rebuild.
  shownRevision_ = all.revision();
  assign(std::move(shown));
  if (isEmpty() != wasEmpty) Q_EMIT isEmptyChanged();
}

void PodcastRows::showSelection() {
  QStringList ids = recordings_->selectedPodcastIds();
  if (ids == selectedIds_) return;
  // The first id stands for the shown item. From [a] to [a, b] the cards update their marks and
  // nothing more; from [a] to [b], `selected` also reports the row, if this list has one.
  const bool isOther = ids.value(0) != selectedIds_.value(0);
  selectedIds_ = std::move(ids);
  selected_ = QSet<QString>(selectedIds_.begin(), selectedIds_.end());
  // Only the cards that exist ask again.
  if (!rows().empty()) Q_EMIT dataChanged(index(0), index(rowCount() - 1), {kInSelection});
  if (!isOther) return;
  const auto row = std::ranges::find(rows(), selectedIds_.value(0), &LibraryItem::key);
  if (row != rows().end()) Q_EMIT selected(int(row - rows().begin()));
}

// Leaves preparations out, so an index into this may differ from the row; keys() has one entry for
// each row.
QStringList PodcastRows::ids() const {
  QStringList ids;
  for (const LibraryItem& item : rows())
    if (!item.isPreparation()) ids << item.recording.id;
  return ids;
}

QStringList PodcastRows::keys() const {
  QStringList keys;
  for (const LibraryItem& item : rows()) keys << item.key();
  return keys;
}
