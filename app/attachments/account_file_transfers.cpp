/*
 * Builds the queues for an account's multitrack files, avatars and recordings, plus the sync
 * service for recordings, and runs their shared life. Starting goes through the queues one after
 * another, and a failure on the way stops all of them before it is passed on. Closing takes the
 * reverse order. The recordings' queue reaches the other two parts through callbacks that the
 * constructor sets.
 */
#include "app/attachments/account_file_transfers.h"

#include "app/services/storage/app_paths.h"
#include "core/waiting/failure.h"

MakeAccountTransfers AccountFileTransfers::maker(Services services) {
  return [services](std::shared_ptr<Database> database, QString ownerId,
                    std::shared_ptr<DownloadTracker> downloads, QDateTime arrivalsSince) {
    return std::shared_ptr<AccountFileTransfers>(new AccountFileTransfers(
        services, {.service = services.uploads,
                   .repository = PodcastFilesRepository(std::move(database), ownerId),
                   .downloads = std::move(downloads),
                   .storageRoot = AppPaths::storageRoot(),
                   .arrivalsSince = std::move(arrivalsSince),
                   .clock = services.clock}));
  };
}

// Members are built in the order the header declares them, and `recordingSync_` reads
// `recordings_->localStorage()`, so it has to stay declared after `recordings_`.
AccountFileTransfers::AccountFileTransfers(const Services& services, PodcastAttachmentQueue::Setup setup)
    : multitrack_(MultitrackAttachmentQueue::create(
          {setup.service, MultitrackRepository(setup.repository.database(), setup.repository.ownerId()),
           setup.downloads, setup.storageRoot, setup.clock,
           [of = services.filesBeingImported, ownerId = setup.repository.ownerId()] {
             // Without the optional callback no file counts as being imported.
             return of ? of(ownerId) : QStringList();
           }})),
      avatars_(ContactAvatarAttachmentQueue::create(
          {setup.service, setup.repository, setup.storageRoot, setup.clock})),
      recordings_(PodcastAttachmentQueue::create(setup)),
      recordingSync_(std::make_shared<RecordingAttachmentSyncService>(RecordingAttachmentSyncService::Setup{
          setup.repository, recordings_->localStorage(), services.normalizer, services.clock})) {
  // These hooks are set only here because the sync service they lead to needs the finished queue
  // first.
  recordings_->localCopies().parkRecording = [sync = recordingSync_](QString id,
                                                                     std::function<Task<>()> step) {
    return sync->withRecordingParked(id, std::move(step));
  };
  recordings_->localCopies().deleteMultitrackForRecording = [multitrack = multitrack_](QString id) {
    return multitrack->deleteForRecording(id);
  };
}

Task<> AccountFileTransfers::start() {
  // Keeps the object alive while the coroutine waits, since the coroutine itself holds only
  // `this`.
  const auto self = shared_from_this();
  const auto failure = co_await failureOf([this]() -> Task<> {
    co_await multitrack_->init();
    co_await avatars_->init();
    co_await recordings_->init();
  });
  if (!failure) co_return;
  // A catch block can't wait in a coroutine, so the failure is held as a value until the queues
  // already started have stopped.
  co_await stop();
  std::rethrow_exception(failure);
}

Task<> AccountFileTransfers::stop() {
  const auto self = shared_from_this();
  co_await multitrack_->disposeWatchers();
  co_await avatars_->disposeWatchers();
  co_await recordings_->disposeWatchers();
}

Task<> AccountFileTransfers::ensureSafeToWipe() {
  const auto self = shared_from_this();
  co_await multitrack_->ensureSafeToWipe();
  co_await recordings_->ensureSafeToWipe();
}

Task<> AccountFileTransfers::close() {
  const auto self = shared_from_this();
  co_await recordings_->close();
  co_await avatars_->close();
  co_await multitrack_->close();
}
