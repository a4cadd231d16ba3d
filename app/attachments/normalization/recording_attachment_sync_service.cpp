/*
 * Turns the files on record, the files on the disk and the state of normalization into one
 * snapshot of a recording. A watch looks once at the start and again after signals from the
 * repository or the normalizations. While local copies are enabled, a look also requeues vanished
 * files and starts a run once all files are here. The run signals its own changes, which bring the
 * next look, so a recording moves on by being looked at.
 */
#include "app/attachments/normalization/recording_attachment_sync_service.h"

#include <QFileInfo>

#include "bridge/wire/engine_failures.h"
#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {

/// Why the editor has to wait. It knows these texts by their end.
std::runtime_error stillSyncing(const QString& audioFileId, const char* why) {
  return std::runtime_error(QStringLiteral("Working audio copy for %1 %2 (%3)")
                                .arg(audioFileId, QLatin1String(why), QLatin1String(kStillSyncing))
                                .toStdString());
}

struct Files {
  bool areAllHere = false;
  bool isOriginalHere = false;
  qint64 here = 0;
  QStringList vanished;
  QList<NormalizationSource> audio;
};

Files compare(const RecordingFilesOnRecord& files, const QSet<QString>& existing,
              const AtomicLocalStorage& storage) {
  Files result;
  bool hasVersion = false;
  for (const PodcastAsset& asset : files.needed) {
    const auto state = files.states.constFind(asset.id);
    const bool isKnown = state != files.states.cend();
    const bool exists = existing.contains(asset.filename());
    // A file on the disk counts as here when no state is recorded for it, or when it is synced or
    // waits for its upload. Under another state it isn't counted, though it exists.
    const bool isSettled =
        !isKnown || *state == AttachmentState::Synced || *state == AttachmentState::QueuedForUpload;
    if (exists && isSettled) result.here++;
    // Only a file recorded as synced is asked for again. One that was never recorded, or is still
    // queued, isn't reported as vanished.
    if (!exists && isKnown && *state == AttachmentState::Synced) result.vanished.append(asset.id);
    if (asset.kind == PodcastAssetKind::Audio) {
      // The first audio among the needed files is taken for the recording's own sound.
      if (result.audio.isEmpty()) result.isOriginalHere = exists && isSettled;
      result.audio.append({asset.id, storage.path(asset.filename())});
    }
    if (asset.kind == PodcastAssetKind::Audio || asset.kind == PodcastAssetKind::Units) hasVersion = true;
  }
  // Without audio or units there is nothing to open. This also keeps an empty list, where 0 == 0,
  // from counting as complete.
  result.areAllHere = hasVersion && result.here == files.needed.size();
  return result;
}

}  // namespace

// ---- Watching

/// One listener. Changes that come while a snapshot is made bring one more.
class RecordingAttachmentSyncService::Watch : public std::enable_shared_from_this<Watch> {
 public:
  Watch(std::shared_ptr<RecordingAttachmentSyncService> service, QString recordingId, Listener listener,
        WatchFailed failed)
      : service_(std::move(service)),
        recordingId_(std::move(recordingId)),
        listener_(std::move(listener)),
        failed_(std::move(failed)) {}

  // Can't be part of the constructor: `weak_from_this` is empty until a shared pointer owns the
  // watch. The callbacks hold it weakly, as the subscriptions kept in it would otherwise keep it
  // alive for good.
  void start() {
    const auto request = [weak = weak_from_this()] {
      if (const auto self = weak.lock()) self->request();
    };
    copies_ = service_->setup_.repository.watchCopies(request, failed_);
    normalizations_ = service_->normalizations_->onChange(request);
    request();
  }

 private:
  // While a loop runs, the flag is enough: the loop checks it before it ends. Ten signals during
  // one snapshot thus bring one more, not ten.
  void request() {
    isRequested_ = true;
    if (!isRunning_) launch(run(weak_from_this()), "Recording files");
  }

  // Holds the watch strongly just for the length of a round. The subscription given to the caller
  // is the other owner, so a use count of 1 after the wait means that it was dropped meanwhile.
  static Task<> run(std::weak_ptr<Watch> weak) {
    if (const auto self = weak.lock()) self->isRunning_ = true;
    while (const auto self = weak.lock()) {
      // Cleared before the snapshot is made. Cleared afterwards, it would swallow a change that
      // came in between.
      if (!std::exchange(self->isRequested_, false)) {
        self->isRunning_ = false;
        co_return;
      }
      try {
        const RecordingAttachmentSyncSnapshot snapshot =
            co_await self->service_->getSnapshot(self->recordingId_);
        if (self.use_count() > 1) self->listener_(snapshot);  // Else nobody listens any more.
      } catch (const std::exception& error) {
        if (self.use_count() == 1) co_return;
        if (self->failed_)
          self->failed_(std::current_exception());
        else
          AppLogger::warning("Recording files: the state of a recording couldn't be read", error);
      }
    }
  }

  std::shared_ptr<RecordingAttachmentSyncService> service_;
  QString recordingId_;
  Listener listener_;
  WatchFailed failed_;
  WatchQuery copies_;
  Subscription normalizations_;
  bool isRequested_ = false;
  bool isRunning_ = false;
};

// `setup_` is declared before `normalizations_`, so it is filled when the latter reads from it.
// `setup` has been moved from by then.
RecordingAttachmentSyncService::RecordingAttachmentSyncService(Setup setup)
    : setup_(std::move(setup)),
      normalizations_(std::make_shared<RecordingNormalizations>(setup_.normalizer, setup_.clock)) {}

Subscription RecordingAttachmentSyncService::watch(QString recordingId, Listener listener,
                                                   WatchFailed failed) {
  // Lifts the block that a wipe leaves behind. It has to come before the first look, whose run
  // would be skipped otherwise.
  normalizations_->allow();
  const auto watch = std::make_shared<Watch>(shared_from_this(), std::move(recordingId), std::move(listener),
                                             std::move(failed));
  watch->start();
  return watch;
}

// ---- One look

Task<RecordingAttachmentSyncSnapshot> RecordingAttachmentSyncService::getSnapshot(QString recordingId) {
  // Keeps the service alive over the waits below, even when its last owner lets go.
  const auto self = shared_from_this();
  // Taken before the first wait, so that a reset or a wipe during the queries shows as a different
  // number below.
  const qint64 generation = normalizations_->generation(recordingId);
  const RecordingFilesOnRecord record = co_await setup_.repository.getFilesOf(recordingId);
  QStringList names;
  for (const PodcastAsset& asset : record.needed) names.append(asset.filename());
  const Files files = compare(record, co_await setup_.storage->existingFiles(names), *setup_.storage);
  // When the recording was reset in between, its files may have gone as well: the next look decides.
  const bool isCurrent = generation == normalizations_->generation(recordingId);
  if (record.enabled && isCurrent) {
    // Called at each such look. `start` itself sorts out whether a run is under way, done, failed
    // for good or waiting for its next try.
    if (files.areAllHere) normalizations_->start(recordingId, files.audio);
    if (!files.vanished.isEmpty()) co_await setup_.repository.requeueMissing(files.vanished);
  }

  RecordingAttachmentSyncSnapshot snapshot{.localCopiesEnabled = record.enabled,
                                           .uploadFailed = record.uploadFailed,
                                           .downloadFailed = record.downloadFailed,
                                           .isBeingUpdated = files.isOriginalHere && !files.areAllHere,
                                           .downloadedFileCount = files.here,
                                           .totalFileCount = record.needed.size()};
  // Read after `start`, which forgets the earlier outcome when the set of audio files has changed.
  const auto progress = normalizations_->progress(recordingId);
  snapshot.isBeingChecked = files.areAllHere && (!progress || progress->isChecking());
  if (!progress) co_return snapshot;
  // A run that completed earlier isn't enough: a file may have vanished since.
  snapshot.filesReady = record.enabled && files.areAllHere && progress->isComplete;
  snapshot.isNormalizing = progress->isActive;
  snapshot.normalizedFileCount = progress->normalizedCount;
  snapshot.totalNormalizationCount = progress->toNormalizeCount;
  // A failure that is still to be tried again isn't shown as one.
  snapshot.normalizationFailed = normalizations_->hasFailedForGood(recordingId);
  snapshot.normalizationStalled = progress->hasStalled;
  snapshot.normalizationLacksRoom = progress->lacksRoom;
  snapshot.normalizationFraction = progress->fraction();
  co_return snapshot;
}

Task<> RecordingAttachmentSyncService::settled(QString recordingId) {
  const auto self = shared_from_this();
  // The look comes first, since it may begin the very run whose end is awaited next.
  co_await getSnapshot(recordingId);
  co_await normalizations_->settled(recordingId);
}

Task<QString> RecordingAttachmentSyncService::resolveWorkingAudioPath(QString audioFileId,
                                                                      QString recordingId) {
  const auto self = shared_from_this();
  // Empty until a run has checked the file. For audio already in the right form it is the path of
  // the file itself.
  const QString path = normalizations_->workingCopy(recordingId, audioFileId);
  if (path.isEmpty()) throw stillSyncing(audioFileId, "not checked yet");
  if (co_await onWorker([path] { return QFileInfo::exists(path); })) co_return path;
  AppLogger::warning("Working copy missing on disk, re-normalizing: " + QFileInfo(path).fileName());
  // Also signals a change, so whoever watches looks again and a new run begins. The caller gets
  // the error and has to ask again later.
  normalizations_->forgetWorkingCopy(recordingId, audioFileId);
  throw stillSyncing(audioFileId, "not available locally yet");
}
