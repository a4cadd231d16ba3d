/*
 * Keeps contact pictures in step with the cloud through a table of their own. Each start first
 * takes over rows of the older queue and drops uploads whose file is gone; then the base class
 * sets the watch and lets transfers run. A change in the repository's avatars makes the queue ask
 * `wantedFiles` again. The transfer policy and the remote storage share one backoff registry,
 * which puts off pictures that failed.
 */
#include "app/attachments/avatars/contact_avatar_attachment_queue.h"

#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"

namespace {

const QString kMediaType = QStringLiteral("image/jpeg");

/// No failure gives a picture up: its row stays queued, and what can't succeed now is tried less and less
/// often. One that the cloud has refused isn't sent again.
class AvatarTransferPolicy : public AttachmentPolicy {
 public:
  explicit AvatarTransferPolicy(std::shared_ptr<UploadBackoffRegistry> backoff)
      : backoff_(std::move(backoff)) {}

  Task<AfterFailure> uploadFailed(Attachment attachment, std::exception_ptr failure) override {
    // A suspended or terminal failure leaves the backoff alone; any other puts off this picture's
    // next try. The row itself stays unchanged either way.
    if (!failureAs<PodcastUploadSuspended>(failure) && !isTerminalUploadError(failure))
      backoff_->deferAfter(attachment.id, failure);
    co_return AfterFailure::LeaveUnchanged;
  }
  Task<AfterFailure> downloadFailed(Attachment attachment, std::exception_ptr failure) override {
    if (PodcastRemoteStorage::isMissingRemote(failure))
      backoff_->recordFailure(attachment.id);
    else
      backoff_->deferAfter(attachment.id, failure);
    co_return AfterFailure::LeaveUnchanged;
  }
  Task<AfterFailure> deletionFailed(Attachment, std::exception_ptr) override {
    co_return AfterFailure::Retry;
  }

 private:
  std::shared_ptr<UploadBackoffRegistry> backoff_;
};

}  // namespace

std::shared_ptr<ContactAvatarAttachmentQueue> ContactAvatarAttachmentQueue::create(Setup setup) {
  std::shared_ptr<ContactAvatarAttachmentQueue> queue(new ContactAvatarAttachmentQueue(std::move(setup)));
  // Can't be part of the constructor: `makeQueue` takes a weak pointer to this object, which stays
  // empty until a shared pointer owns it.
  queue->build();
  return queue;
}

void ContactAvatarAttachmentQueue::build() {
  // Made before the storage, whose `saved` hook holds it. Its download tracker is its own, so
  // picture downloads don't enter a tracker that others share.
  remote_ = std::make_shared<PodcastRemoteStorage>(
      PodcastRemoteStorage::Setup{setup_.service, setup_.repository, std::make_shared<DownloadTracker>(),
                                  backoff_, setup_.storageRoot, setup_.clock});
  storage_ = std::make_shared<AtomicLocalStorage>(
      setup_.storageRoot, QStringLiteral("attachments"),
      AtomicLocalStorage::Hooks{
          .saved = [remote = remote_](QString name, qint64 bytes) { return remote->didSave(name, bytes); }});
  makeQueue(remote_, {.database = setup_.repository.database(),
                      .table = QStringLiteral("avatar_attachments"),
                      .local = storage_,
                      .policy = std::make_shared<AvatarTransferPolicy>(backoff_),
                      .throttle = 1000,
                      .clock = setup_.clock});
}

// ---- Life

Task<> ContactAvatarAttachmentQueue::prepare() {
  // Adopting comes first, so that the uploads taken over are checked for their files as well.
  co_await adoptLegacyRows();
  co_await giveUpLostUploads();
}

void ContactAvatarAttachmentQueue::watch() {
  watches_.push_back(setup_.repository.watchAvatars(
      [queue = queue_](const QList<PodcastAsset>&) { queue->wantedChanged(); }));
}

Task<> ContactAvatarAttachmentQueue::adoptLegacyRows() {
  const PodcastFilesRepository files = setup_.repository;
  for (const Attachment& row : co_await files.legacyAvatars()) {
    // The older queue counted its states in another way.
    const bool isUpload = int(row.state) == 0, isDeletion = int(row.state) == 2;
    const PodcastAsset asset = assetOf(row.id);
    // In the older numbering 0 is an upload and 2 a deletion. Rows in another state, or with an id
    // that makes no safe file name, are only forgotten.
    if ((isUpload || isDeletion) && asset.hasSafeName())
      co_await files.adoptAttachment(
          asset, {.state = isUpload ? AttachmentState::QueuedForUpload : AttachmentState::QueuedForDeletion,
                  .local = true,
                  .bytes = row.size,
                  .avatar = true});
    // Comes after the adoption, so a failure in between leaves the old row for the next start.
    co_await files.forgetLegacyAttachment(row.id, true);
  }
}

Task<> ContactAvatarAttachmentQueue::giveUpLostUploads() {
  QStringList names;
  const QList<Attachment> uploads = co_await setup_.repository.pendingUploads(true);
  for (const Attachment& upload : uploads) names << upload.localName();
  // One question for all names saves a trip to a worker for each picture.
  const QSet<QString> existing = co_await storage_->existingFiles(names);
  for (const Attachment& upload : uploads) {
    if (existing.contains(upload.localName())) continue;
    AppLogger::error("A pending avatar upload is missing its local file: " + upload.id);
    // Without its file the upload could never succeed, and since the policy gives nothing up, its
    // row would stay queued for good.
    co_await setup_.repository.forgetAvatar(upload.id);
  }
}

// ---- Pictures

Task<QList<WantedAttachment>> ContactAvatarAttachmentQueue::wantedFiles() {
  const auto self = shared_from_this();
  QList<WantedAttachment> wanted;
  for (const PodcastAsset& asset : co_await setup_.repository.getAvatars())
    wanted.append({asset.id, asset.filename(), kMediaType, asset.metadata()});
  co_return wanted;
}

Task<> ContactAvatarAttachmentQueue::saveFile(QString fileId) {
  const auto self = shared_from_this();
  const PodcastAsset asset = assetOf(fileId);
  const QString filename = asset.filename();
  // Checked before anything is queued, because a row without its file would only be dropped at the
  // next start.
  if (!co_await storage_->fileExists(filename)) throw FileError("The picture isn't in its place");
  // Comes before the queueing, so that failures of an earlier picture with this id don't hold back
  // the new one.
  backoff_->recordSuccess(fileId);
  co_await queue_->saveFile({fileId, filename, kMediaType, asset.metadata()}, nullptr);
}

Task<> ContactAvatarAttachmentQueue::deleteFile(QString fileId) {
  // Without this the last owner could let go during the wait and take `queue_` along.
  const auto self = shared_from_this();
  co_await queue_->deleteFile(fileId);
}
