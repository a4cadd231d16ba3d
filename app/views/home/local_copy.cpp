/*
 * Keeps one recording's PodcastLocalCopy in step with the account's storage and, while that copy
 * is restoring, the fraction of its download. A new storage object, a change of its state and a
 * new recording id all end in look(), which compares, stores, renews the watch on the download and
 * signals.
 */
#include "app/views/home/local_copy.h"

#include <algorithm>
#include <cmath>

namespace {
/// What a card shows until the account's storage has been read: nothing out of the ordinary.
const PodcastLocalCopy kUnknown = {.enabled = true};
}  // namespace

void LocalCopy::componentComplete() {
  copy_ = kUnknown;
  fraction_ = NAN;
  connect(session_, &CubitBase::stateChanged, this, &LocalCopy::followStorage);
  followStorage();
}

void LocalCopy::setRecordingId(const QString& id) {
  // The id is stored even when there is no session yet, so a later look() finds it.
  if (id == std::exchange(recordingId_, id) || !session_) return;
  look();
}

void LocalCopy::followStorage() {
  const auto storage = session_->state().storage;
  if (storage == storage_) return;
  disconnect(storageChanges_);
  storage_ = storage;
  if (storage_) storageChanges_ = connect(storage_.get(), &CubitBase::stateChanged, this, &LocalCopy::look);
  look();
}

// An entry in copies wins; a recording that is listed without one gets a default PodcastLocalCopy,
// and an unlisted one counts as unknown.
PodcastLocalCopy LocalCopy::current() const {
  if (!storage_) return kUnknown;
  const PodcastStorageSnapshot& snapshot = *storage_->state().snapshot;
  const auto copy = snapshot.copies.constFind(recordingId_);
  if (copy != snapshot.copies.cend()) return *copy;
  const bool wasThere = std::any_of(snapshot.recordings.begin(), snapshot.recordings.end(),
                                    [this](const Recording& each) { return each.id == recordingId_; });
  return wasThere ? PodcastLocalCopy() : kUnknown;
}

void LocalCopy::look() {
  PodcastLocalCopy now = current();
  // An equal copy isn't reason enough to stop: if it is restoring but there was no tracker last
  // time, download_ is still null and this look tries again.
  if (now == copy_ && (download_ != nullptr) == now.restoring()) return;
  copy_ = std::move(now);
  followDownload();
  Q_EMIT changed();
}

void LocalCopy::followDownload() {
  download_.reset();
  fraction_ = NAN;
  const auto tracker = session_->state().downloadTracker;
  if (!copy_.restoring() || !tracker) return;
  download_ = tracker->watchByTag(recordingId_, [this](const DownloadGroupProgress& progress) {
    const auto known = progress.fraction();
    // If neither number is there, the fraction stays NAN.
    fraction_ = (known ? known : progress.averageFraction).value_or(NAN);
    Q_EMIT downloadChanged();
  });
}
