#include "app/state/home/podcast_rows.h"

void PodcastRows::setRecordings(RecordingCubit* recordings) {
  recordings_ = recordings;
  connect(recordings, &CubitBase::stateChanged, this, &PodcastRows::refresh);
  refresh();
  Q_EMIT sourceChanged();
}

void PodcastRows::setFolderId(const QString& folderId) {
  if (folderId == folderId_) return;
  folderId_ = folderId;
  shownRevision_ = 0;
  refresh();
  Q_EMIT sourceChanged();
}

void PodcastRows::refresh() {
  if (!recordings_) return;
  const auto& recordings = recordings_->state().watchedPodcasts;
  // The library also tells of selections, far more often than of the list.
  if (recordings.revision() == std::exchange(shownRevision_, recordings.revision())) return;
  std::vector<Recording> shown;
  for (const Recording& recording : recordings)
    if (folderId_.isEmpty() || recording.folderId == folderId_) shown.push_back(recording);
  const int before = count();
  assign(std::move(shown));
  if (count() != before) Q_EMIT countChanged();
}

QStringList PodcastRows::ids() const {
  QStringList ids;
  ids.reserve(count());
  for (const Recording& recording : rows()) ids << recording.id;
  return ids;
}
