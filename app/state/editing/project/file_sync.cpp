#include "app/state/editing/project/file_sync.h"

#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/repositories/recording_repository.h"
#include "app/state/editing/project/auto_loader.h"
#include "app/state/editing/project/project_loader.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/wait.h"

using namespace std::chrono_literals;

namespace {

constexpr Milliseconds kPatience = 2s;

RecordingSyncStatus statusOf(const RecordingAttachmentSyncSnapshot& files, RecordingSyncStatus before) {
  using enum RecordingSyncStatus;
  if (!files.localCopiesEnabled) return NotDownloaded;
  if (files.normalizationFailed || files.downloadFailed) return Error;
  if (files.filesReady) return Synced;
  // Nobody is told of work that may not be needed, or asked whether to cancel it.
  const bool isBrief = files.isBeingChecked || files.isBeingUpdated;
  return isBrief && (before == Idle || before == Synced) ? Idle : Downloading;
}

}  // namespace

FileSync::FileSync(EditSession& session, const SyncDependencies& sync, ProjectLoader& loader,
                   AutoLoader& autoLoader)
    : EditController(session),
      sync_(sync),
      loader_(loader),
      autoLoader_(autoLoader),
      closing_(session.closing().listen([this](const EditScope&) {
        snapshots_.reset();
        progress_.reset();
      })) {}

Task<> FileSync::startSync(bool force) {
  const auto self = alive();
  if (!sync_ || session_.isClosing()) co_return;
  if (!force && session_.state().project.syncStatus == RecordingSyncStatus::Downloading) co_return;
  sync_.files->retryNormalization(session_.recordingId());
  // So that the engine is there when the files are.
  launch(session_.services().runtime.ensureInitialized(), "The engine couldn't be started");
  if (!co_await RecordingRepository(sync_.database).getById(session_.recordingId())) co_return;
  apply(co_await sync_.files->getSnapshot(session_.recordingId()));
  watch();
}

void FileSync::watch() {
  if (session_.isClosing()) return;
  snapshots_ = sync_.files->watch(session_.recordingId(),
                                  [this](const RecordingAttachmentSyncSnapshot& files) { apply(files); });
  progress_ =
      sync_.downloads->watchByTag(session_.recordingId(), [this](const DownloadGroupProgress& progress) {
        if (session_.state().project.syncStatus == RecordingSyncStatus::Downloading) downloads_.set(progress);
      });
}

void FileSync::apply(const RecordingAttachmentSyncSnapshot& files) {
  if (session_.isClosing()) return;
  const RecordingSyncStatus status = statusOf(files, session_.state().project.syncStatus);
  session_.update([&](TranscriptEditState& next) {
    next.project.syncStatus = status;
    next.project.files = files;
  });
  if (status != RecordingSyncStatus::Downloading) downloads_.set({});
  if (files.filesReady) autoLoader_.filesReady();
}

Task<> FileSync::catchUp() { return autoLoader_.load(); }

Task<> FileSync::catchUpBriefly() {
  const auto self = alive();
  try {
    co_await waitAtMost(catchUp(), kPatience, session_.clock());
  } catch (const TimedOut&) {  // What is open plays until then.
  }
}

void FileSync::retry() {
  if (!sync_) return;
  loader_.forgetFailure();
  autoLoader_.forgetHealing();
  launch(sync_.queue->retryDownloads(session_.recordingId()), "Could not restart downloads");
  launch(startSync(true), "Could not follow the recording's files");
}

Task<> FileSync::retryNormalization() {
  const auto self = alive();
  if (!sync_) co_return;
  co_await sync_.files->resetForRecording(session_.recordingId());
  co_await startSync();
}
