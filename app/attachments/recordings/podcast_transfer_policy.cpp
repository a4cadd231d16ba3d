/*
 * Turns a failed transfer into what the queue does next, and wakes downloads that were held back
 * because the cloud lacked their file. Such a failure is noted in the repository with its time,
 * and one timer waits for the next retry that the repository names. When it fires, what is due is
 * released, the owner is told, and the timer is set again until close().
 */
#include "app/attachments/recordings/podcast_transfer_policy.h"

#include "app/attachments/recordings/podcast_remote_storage.h"
#include "core/files/files.h"
#include "core/waiting/failure.h"

namespace {

constexpr int kFailuresBeforeUnreachable = 5;

}  // namespace

Task<AfterFailure> PodcastTransferPolicy::uploadFailed(Attachment attachment, std::exception_ptr failure) {
  const bool isSettled = failureAs<Cancelled>(failure) || failureAs<PodcastUploadSuspended>(failure) ||
                         isTerminalUploadError(failure);
  co_return isSettled ? AfterFailure::LeaveUnchanged : setup_.backoff->deferAfter(attachment.id, failure);
}

Task<AfterFailure> PodcastTransferPolicy::downloadFailed(Attachment attachment, std::exception_ptr failure) {
  // Keeps the policy, and with it setup_ behind the reference below, alive while the coroutine is
  // suspended.
  const auto self = shared_from_this();
  const PodcastFilesRepository& files = setup_.repository;
  const PodcastAsset asset = PodcastAsset::fromMetadata(attachment.id, attachment.metaData);
  // Both kinds of cancellation return before the report below, so breaking off a download isn't
  // reported as a failure. A file without a recording counts as unwanted here and is archived.
  if (failureAs<PodcastDownloadCancelled>(failure)) {
    const bool isWanted = asset.recordingId && co_await files.isEnabled(*asset.recordingId);
    co_return isWanted ? AfterFailure::LeaveUnchanged : AfterFailure::Archive;
  }
  if (failureAs<Cancelled>(failure)) co_return AfterFailure::LeaveUnchanged;
  failures_.report(attachment.id, failure,
                   {{"recordingId", asset.recordingId.value_or(QString())}, {"kind", nameOf(asset.kind)}});
  if (const auto error = failureAs<FileError>(failure); error && error->isDiskFull()) {
    setup_.backoff->recordFailure(asset.id);  // It is queued anew if its recording has to stay.
    setup_.diskFull(asset.recordingId);
    co_return AfterFailure::Archive;
  }
  if (asset.recordingId && PodcastRemoteStorage::isMissingRemote(failure)) {
    // Noted before scheduling, because scheduleMissedRetry reads the next due time from the
    // repository.
    co_await files.noteMissingRemote(*asset.recordingId, setup_.clock.now());
    co_await scheduleMissedRetry();
    co_return AfterFailure::Archive;
  }
  // The count is read before deferAfter gets this failure: with 4 attempts on record nothing is
  // latched, with 5 it is. The file is deferred either way.
  if (asset.recordingId && isTransferTrouble(failure) &&
      setup_.backoff->attemptsFor(asset.id) >= kFailuresBeforeUnreachable)
    co_await files.latchDownloadFailure(*asset.recordingId);
  co_return setup_.backoff->deferAfter(asset.id, failure);
}

Task<> PodcastTransferPolicy::releaseHeldDownloads() {
  const auto self = shared_from_this();
  co_await setup_.repository.releaseDueDownloadRetries(setup_.clock.now());
  if (closed_) co_return;
  setup_.released();
  co_await scheduleMissedRetry();
}

Task<> PodcastTransferPolicy::scheduleMissedRetry() {
  const auto self = shared_from_this();
  const auto due = co_await setup_.repository.nextDownloadRetry();
  // A timer that finds nothing to release does no harm, and this answer may be older than the one that set
  // it.
  if (!due || closed_) co_return;
  // A retry that was due 3 seconds ago gives -3000, which becomes 0, so the timer fires without
  // delay.
  const auto wait = std::chrono::milliseconds(qMax<qint64>(0, setup_.clock.now().msecsTo(*due)));
  // The policy owns the timer, so the callback holds it weakly; a strong pointer would keep both
  // alive.
  missedRetry_ = setup_.clock.startTimer(wait, [weak = weak_from_this()] {
    if (const auto self = weak.lock()) launch(self->releaseHeldDownloads(), "Podcast files");
  });
}

void PodcastTransferPolicy::close() {
  // The flag is for coroutines that are waiting on the database now: they check it when they
  // resume, and would otherwise set a new timer after this reset.
  closed_ = true;
  missedRetry_.reset();
}
