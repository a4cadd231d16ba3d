#include "app/state/editing/project/auto_loader.h"

#include <QFile>

#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/attachments/recordings/recording_local_files.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "app/state/editing/project/project_loader.h"
#include "app/state/editing/project/project_saver.h"
#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

namespace {

constexpr Milliseconds kAfterFailure = 30s;
constexpr Milliseconds kRetry = 31s;

}  // namespace

AutoLoader::AutoLoader(EditSession& session, const SyncDependencies& sync, ProjectLoader& loader,
                       ProjectSaver& saver)
    : EditController(session),
      sync_(sync),
      loader_(loader),
      saver_(saver),
      filesMissing_(loader.filesMissing().listen(
          [this](const QString& failure) { launch(heal(failure), "Missing audio couldn't be fetched"); })),
      closing_(session.closing().listen([this](const EditScope&) { retry_.reset(); })) {}

bool AutoLoader::hasFailedLately() const {
  const auto& failedAt = loader_.failedAt();
  return failedAt && session_.state().project.projectInitError &&
         Milliseconds(session_.clock().elapsed() - *failedAt) < kAfterFailure;
}

void AutoLoader::filesReady() {
  if (hasFailedLately())
    loadSoon();
  else
    launch(load(), "Auto-initialize failed");
}

void AutoLoader::loadSoon() {
  retry_ = session_.clock().startTimer(kRetry, [this] {
    const ProjectState& project = session_.state().project;
    if (!session_.isOpen() && project.projectInitError &&
        project.syncStatus != RecordingSyncStatus::Downloading)
      launch(load(), "Auto-initialize failed");
  });
}

Task<> AutoLoader::load() {
  isWanted_ = true;
  return loading_.run([this, self = alive()] { return loadWhileWanted(); });
}

/// Who asks while one runs may know of something that it has not seen.
Task<> AutoLoader::loadWhileWanted() {
  while (std::exchange(isWanted_, false)) {
    co_await loadOrTell();
    if (isWanted_ && hasFailedLately()) {
      isWanted_ = false;
      loadSoon();
    }
  }
}

Task<> AutoLoader::loadOrTell() {
  const auto self = alive();
  try {
    co_return co_await loadIfNeeded();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Auto-initialize failed"), error);
  }
  if (!session_.isOpen() && !session_.isClosing()) showError();
}

Task<> AutoLoader::loadIfNeeded() {
  const auto self = alive();
  if (!sync_ || session_.isClosing()) co_return;
  const RecordingRepository recordings(sync_.database);
  const auto recording = co_await recordings.getById(session_.recordingId());
  if (!recording) co_return showError();
  const QList<Orvo> versions =
      co_await OrvoRepository(sync_.database).getForRecording(recording->ownerId, recording->id);
  const auto audioKey = versions.isEmpty() ? std::nullopt : versions.first().audioKey;
  if (session_.isOpen() && !session_.services().editor.isInUse())
    session_.endLoad();  // Its files were removed.
  const bool isReplaced = session_.isOpen() && audioKey && audioKey != loader_.loadedAudioKey();
  if (session_.isOpen() && !isReplaced) co_return;
  if (isReplaced) co_await sync_.files->settled(recording->id);
  const auto audioId = ProjectLoader::audioFileIdFromKey(audioKey);
  if (audioId && !sync_.files->hasWorkingCopy(recording->id, *audioId)) co_return;  // It comes again.
  if (isReplaced) {
    co_await saver_.save();
    if (session_.isClosing() || saver_.hasUnsavedChanges()) co_return;
  }
  co_await loader_.initializeForRecording(isReplaced);
  if (!session_.isOpen() && !session_.isClosing()) showError();
}

void AutoLoader::showError() {
  session_.update([](TranscriptEditState& next) { next.project.syncStatus = RecordingSyncStatus::Error; });
}

Task<> AutoLoader::heal(QString failure) {
  const auto self = alive();
  if (!sync_ || !co_await sync_.queue->repository().isEnabled(session_.recordingId())) co_return;
  const auto& error = session_.state().project.projectInitError;
  if (error && error->kind == ProjectInitErrorKind::Damaged) co_return co_await replaceDamaged();
  int fetched = 0;
  for (const QString& audioId : stillSyncingAudioIds(failure)) {
    if (session_.isClosing() || !saver_.generation().isCurrentFor(session_.recordingId())) co_return;
    if (healed_.contains(audioId)) continue;
    healed_.insert(audioId);
    try {
      co_await fetch(audioId);
      ++fetched;
    } catch (const std::exception& error) {
      healed_.remove(audioId);
      AppLogger::warning(QStringLiteral("History-only audio %1 is not retrievable for %2: ")
                             .arg(audioId, session_.recordingId()),
                         error);
    }
  }
  if (fetched == 0 || session_.isClosing() || session_.isOpen()) co_return;
  loader_.forgetFailure();
  co_await load();
}

/// What comes whole from the cloud is opened as soon as it's here.
Task<> AutoLoader::replaceDamaged() {
  const auto self = alive();
  const QString recordingId = session_.recordingId();
  const bool isFirst = !healed_.contains(recordingId);
  healed_.insert(recordingId);
  const bool comesAgain = isFirst && co_await sync_.queue->fetchAnew(recordingId);
  if (comesAgain) loader_.forgetFailure();
  session_.update([comesAgain](TranscriptEditState& next) {
    if (comesAgain) {
      next.project.projectInitError.reset();
      next.project.syncStatus = RecordingSyncStatus::Downloading;
    } else {
      next.project.projectInitError = {ProjectInitErrorKind::Lost};
    }
  });
}

/// Sound that no audio version names, but a step of the history needs.
Task<> AutoLoader::fetch(QString audioId) {
  const auto& queue = sync_.queue;
  const QString path = queue->getLocalAudioFile(audioId, QStringLiteral("wav"));
  if (!QFile::exists(path)) {
    const PodcastAsset asset{.id = audioId,
                             .ownerId = queue->repository().ownerId(),
                             .recordingId = session_.recordingId(),
                             .kind = PodcastAssetKind::Audio,
                             .extension = QStringLiteral("wav")};
    co_await queue->repository().addExtraAssets({asset});
    co_await queue->waitForLocal(asset.filename());
  }
  // So that it is deleted with the recording.
  co_await bestEffort(noteHealedAudio(queue->localStorage()->root(), session_.recordingId(), audioId),
                      QStringLiteral("Could not record healed audio id ") + audioId);
}
