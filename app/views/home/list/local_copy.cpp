#include "app/views/home/list/local_copy.h"

void LocalCopy::componentComplete() {
  connect(session_, &CubitBase::stateChanged, this, &LocalCopy::followStorage);
  followStorage();
}

void LocalCopy::setRecording(const Recording& recording) {
  if (recording.id == recording_.id) return;
  recording_ = recording;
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
  return {.enabled = isNewer};
}

void LocalCopy::look() {
  PodcastLocalCopy now = current();
  if (now == copy_ && (download_ != nullptr) == now.restoring()) return;
  copy_ = std::move(now);
  followDownload();
  Q_EMIT changed();
}

void LocalCopy::followDownload() {
  download_.reset();
  fraction_ = NAN;
  Q_EMIT downloadChanged();
  const auto tracker = session_->state().downloadTracker;
  if (!copy_.restoring() || !tracker) return;
  download_ = tracker->watchByTag(recording_.id, [this](const DownloadGroupProgress& progress) {
    const auto known = progress.fraction();
    fraction_ = (known ? known : progress.averageFraction).value_or(NAN);
    Q_EMIT downloadChanged();
  });
}
