/*
 * Follows the session's current storage and keeps the state of one recording's copy for its card.
 * Each storage change leads to look(), which compares that state with the last one. For a
 * restoring copy it launches lookCloser(), and unless that finds an update under way,
 * followDownload() watches the tracker.
 */
#include "app/views/home/list/local_copy.h"

#include "app/attachments/normalization/recording_attachment_sync_service.h"

void LocalCopy::componentComplete() {
  connect(session_, &CubitBase::stateChanged, this, &LocalCopy::followStorage);
  followStorage();
}

void LocalCopy::setRecording(const Recording& recording) {
  if (recording.id == recording_.id) return;
  recording_ = recording;
  isDownloading_ = false;
  download_.reset();
  if (storage_) look();
}

void LocalCopy::followStorage() {
  const auto storage = session_->state().storage;
  if (storage == storage_) return;
  disconnect(storageChanges_);
  storage_ = storage;
  if (storage_) storageChanges_ = connect(storage_.get(), &CubitBase::stateChanged, this, &LocalCopy::look);
  look();
}

PodcastLocalCopy LocalCopy::current() const {
  if (!storage_) return {};
  const PodcastStorageSnapshot& snapshot = *storage_->state().snapshot;
  const auto copy = snapshot.copies.constFind(recording_.id);
  if (copy != snapshot.copies.cend()) return *copy;
  // The snapshot is some seconds old. What it can't know yet shows as nothing out of the ordinary.
  const bool isNewer =
      snapshot.recordings.isEmpty() || recording_.createdAt > snapshot.recordings.first().createdAt;
  // A recording that is missing though it is no newer than the snapshot's first one counts as not
  // wanted here.
  return {.enabled = isNewer};
}

void LocalCopy::look() {
  PodcastLocalCopy now = current();
  // Goes on, too, while a download is flagged but not watched, so a tracker that turns up later is
  // found at the next change.
  if (now == copy_ && (download_ != nullptr) == isDownloading_) return;
  copy_ = std::move(now);
  isDownloading_ = isDownloading_ && copy_.restoring();
  followDownload();
  Q_EMIT changed();
  if (copy_.restoring() && !isDownloading_) launch(lookCloser(), "looking at a recording's files");
}

Task<> LocalCopy::lookCloser() {
  const QPointer self(this);
  const QString id = recording_.id;
  if (const auto files = session_->state().recordingAttachmentSyncService) {
    const bool isBeingUpdated = (co_await files->getSnapshot(id)).isBeingUpdated;
    // During the wait this object may have been destroyed or given another recording, so self is
    // tested before any member is touched.
    if (isBeingUpdated || !self || id != recording_.id || !copy_.restoring()) co_return;
  }
  isDownloading_ = true;
  followDownload();
  Q_EMIT changed();
}

void LocalCopy::followDownload() {
  download_.reset();
  fraction_ = NAN;
  Q_EMIT downloadChanged();
  const auto tracker = session_->state().downloadTracker;
  if (!isDownloading_ || !tracker) return;
  download_ = tracker->watchByTag(recording_.id, [this](const DownloadGroupProgress& progress) {
    const auto known = progress.fraction();
    // The group's own fraction wins, then the average; with neither, it stays not a number.
    fraction_ = (known ? known : progress.averageFraction).value_or(NAN);
    Q_EMIT downloadChanged();
  });
}
