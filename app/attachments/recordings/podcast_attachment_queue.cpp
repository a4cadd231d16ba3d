/*
 * Keeps podcast files on this computer and in the cloud in step: it tells the queue which files
 * should lie here, saves new and replaced ones, stages imports and makes room on a full disk.
 * Building joins storage, remote, transfer policy and queue; preparing finishes pending deletions
 * and removals, and the watches turn database news into new evaluations. Saving, the bookkeeping
 * of imports, retries and fetching anew go through exclusive_, and the private methods behind them
 * rely on being run there. An evaluation compares the required files with the disk, and its result
 * feeds both the queue and the cleanup.
 */
#include "app/attachments/recordings/podcast_attachment_queue.h"

#include <QFileInfo>
#include <QRegularExpression>

#include "app/attachments/attachment_migration.h"
#include "app/services/storage/working_copies.h"
#include "bridge/wire/engine_failures.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/waiting/wait.h"
#include "core/waiting/worker.h"
#include "sync/new_files.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLongestWaitForLocal = 120s;
constexpr auto kLongestHold = 120s;  ///< Of downloads, after the cloud lacked a file.

QStringList namesOf(const QList<PodcastAsset>& assets) {
  QStringList names;
  for (const PodcastAsset& asset : assets) names.append(asset.filename());
  return names;
}

/// For what the cloud didn't have: the computer that made it sends its row first.
Task<> askAgain(PodcastAttachmentQueue::Setup setup, std::shared_ptr<AttachmentQueue> queue) {
  // The cutoff lies 120 s ahead, so a retry due in 90 s is released now, while one due in 10
  // minutes keeps waiting. Setup and queue are copies, so this coroutine doesn't need the object
  // that launched it.
  co_await setup.repository.releaseDueDownloadRetries(setup.clock.now().addSecs(kLongestHold.count()));
  queue->wantedChanged();
}

}  // namespace

// Result of one evaluation. A file can be in both files and missing: the queue should fetch it,
// and the download side is told to expect it.
struct PodcastAttachmentQueue::Wanted {
  QList<WantedAttachment> files;
  QHash<QString, QStringList> missing;  ///< File ids by recording.
  /// Imports that a synced row refers to now, with their sizes.
  QList<std::pair<PodcastAsset, qint64>> arrived;
};

std::shared_ptr<PodcastAttachmentQueue> PodcastAttachmentQueue::create(Setup setup) {
  std::shared_ptr<PodcastAttachmentQueue> queue(new PodcastAttachmentQueue(std::move(setup)));
  // Can't move into the constructor: weak_from_this yields an empty pointer until a shared_ptr
  // owns the object, and the callbacks would then do nothing.
  queue->build();
  return queue;
}

void PodcastAttachmentQueue::build() {
  const PodcastFilesRepository files = setup_.repository;
  // The order matters: the storage hooks copy remote_, the queue takes remote, storage and policy,
  // and the local copies take storage and remote. Each has to exist before it is handed on.
  remote_ = std::make_shared<PodcastRemoteStorage>(PodcastRemoteStorage::Setup{
      setup_.service, files, setup_.downloads, backoff_, setup_.storageRoot, setup_.clock});
  storage_ = std::make_shared<AtomicLocalStorage>(
      setup_.storageRoot, QStringLiteral("attachments"),
      AtomicLocalStorage::Hooks{
          [remote = remote_](QString name) { return remote->beforeCommit(name); },
          [remote = remote_](QString name, qint64 bytes) { return remote->didSave(name, bytes); },
          [files](QString name) { return files.forgetFile(QFileInfo(name).completeBaseName()); }});
  // The policy belongs to this object and keeps these callbacks. A strong pointer in them would
  // close a cycle, and neither would ever be freed.
  const std::weak_ptr<PodcastAttachmentQueue> weak = weak_from_this();
  const auto diskFull = [weak](std::optional<QString> recordingId) {
    if (const auto self = weak.lock()) launch(self->cleanFullDisk(recordingId), "Podcast files");
  };
  const auto released = [weak] {
    if (const auto self = weak.lock()) self->queue_->wantedChanged();
  };
  policy_ = std::make_shared<PodcastTransferPolicy>(
      PodcastTransferPolicy::Setup{files, backoff_, diskFull, released, setup_.clock});
  makeQueue(remote_, {.database = files.database(),
                      .table = QStringLiteral("podcast_attachments"),
                      .local = storage_,
                      .policy = policy_,
                      .clock = setup_.clock});
  copies_ = std::make_shared<PodcastLocalCopies>(
      PodcastLocalCopies::Setup{files, storage_, remote_, setup_.downloads, syncing_, exclusive_});
}

// ---- Life

Task<> PodcastAttachmentQueue::prepare() {
  // These steps run strictly one after the other, and a failure ends the sequence. When an upload
  // has lost its file, the exception leaves removals, arrivals, temporaries and held downloads
  // untouched.
  co_await AttachmentMigration(setup_.repository, setup_.storageRoot).run();
  co_await copies_->finishPendingDeletions();
  co_await throwIfUploadIsMissing();
  co_await copies_->finishPendingRemovals();
  co_await setup_.repository.adoptNewArrivals(setup_.arrivalsSince);
  co_await storage_->removeStaleTemporaries();
  co_await policy_->releaseHeldDownloads();
}

Task<> PodcastAttachmentQueue::throwIfUploadIsMissing() {
  QHash<QString, Attachment> uploads;
  for (const Attachment& upload : co_await setup_.repository.pendingUploads())
    uploads.insert(upload.localName(), upload);
  // What remains in the map are the uploads whose file isn't on the disk. The second reading of
  // the rows below throws only for a row that is still there unchanged; one that finished or
  // changed in the meantime is no loss.
  for (const QString& name : co_await storage_->existingFiles(uploads.keys())) uploads.remove(name);
  if (uploads.isEmpty()) co_return;
  // While the queue runs, a file may have left with its row in between.
  for (const Attachment& upload : co_await setup_.repository.pendingUploads())
    if (uploads.value(upload.localName()) == upload) throw LocalUploadMissing();
}

void PodcastAttachmentQueue::watch() {
  const std::weak_ptr<PodcastAttachmentQueue> weak = weak_from_this();
  watches_.push_back(setup_.repository.watchRequired([weak](const QList<PodcastAsset>& assets) {
    const auto self = weak.lock();
    // A list equal to the one evaluated last brings nothing new. While an evaluation is reading
    // its list, evaluated_ is empty and differs from every list, so news that comes in then asks
    // for another evaluation.
    if (self && self->evaluated_ != assets) self->queue_->wantedChanged();
  }));
  watches_.push_back(setup_.repository.watchArrivals([weak] {
    if (const auto self = weak.lock()) launch(self->adoptArrivals(), "Podcast files");
  }));
  watches_.push_back(setup_.repository.watchDeletions([weak](const QStringList& recordingIds) {
    if (const auto self = weak.lock()) launch(self->copies_->deletedElsewhere(recordingIds), "Podcast files");
  }));
  watches_.push_back(watchNewFiles(*setup_.repository.database(), [weak] {
    if (const auto self = weak.lock()) launch(askAgain(self->setup_, self->queue_), "Podcast files");
  }));
  // What waited with a deletion for news of other computers goes on once they are here.
  const SyncStatusHolder& status = setup_.repository.database()->status();
  const auto synced =
      QObject::connect(&status, &SyncStatusHolder::stateChanged,
                       [weak, &status, before = status.state().lastSyncedAt, isFirst = true]() mutable {
                         // The order of the conditions matters: isFirst is used up only once
                         // lastSyncedAt differs from its value at the start of watching. Other
                         // state changes before that don't spend it, and later syncs no longer
                         // launch anything.
                         const auto self = weak.lock();
                         if (!self || status.state().lastSyncedAt == before || !std::exchange(isFirst, false))
                           return;
                         launch(self->copies_->finishPendingDeletions(), "Podcast files");
                       });
  // Wraps the disconnect in a watch, so that this connection is kept in the same list as the
  // database watches.
  watches_.push_back(WatchQuery([synced] { QObject::disconnect(synced); }));
}

Task<> PodcastAttachmentQueue::adoptArrivals() {
  try {
    co_await setup_.repository.adoptNewArrivals(setup_.arrivalsSince);
  } catch (const std::exception& error) {
    // Runs detached from a watch, where nobody could receive the exception, so it ends in the log.
    AppLogger::warning(QStringLiteral("Could not adopt new podcasts"), error);
  }
}

Task<> PodcastAttachmentQueue::close() {
  const auto self = shared_from_this();
  policy_->close();
  co_await AccountQueue::close();
  // The empty step gets its turn in exclusive_ only when the steps before it are through, so
  // closing doesn't end while one of them still works on files or rows.
  co_await exclusive_->run([]() -> Task<> { co_return; });
}

// ---- What this computer should hold

Task<QList<WantedAttachment>> PodcastAttachmentQueue::wantedFiles() {
  const auto self = shared_from_this();
  // Cleared before the list is read, not after: a change announced during the reading would
  // otherwise be compared with the old list and might be taken for known.
  evaluated_.reset();
  const QList<PodcastAsset> required = co_await setup_.repository.getRequired();
  evaluated_ = required;
  const Wanted wanted = co_await evaluate(required);
  for (auto missing = wanted.missing.cbegin(); missing != wanted.missing.cend(); ++missing)
    setup_.downloads->expect(missing.value(), missing.key());
  for (const auto& [asset, bytes] : wanted.arrived)
    co_await setup_.repository.adoptStagedImport(asset, bytes);
  co_return wanted.files;
}

Task<PodcastAttachmentQueue::Wanted> PodcastAttachmentQueue::evaluate(QList<PodcastAsset> required) {
  const QSet<QString> held = co_await setup_.repository.heldDownloads(setup_.clock.now());
  const QSet<QString> existing =
      co_await storage_->existingFiles(co_await onWorker([required] { return namesOf(required); }));
  // After the files: an import is on record before its file is in place.
  const QHash<QString, qint64> staged = co_await setup_.repository.stagedImports();
  // The worker gets copies of all its input and touches no member, so the object's state may
  // change meanwhile.
  co_return co_await onWorker([required, held, existing, staged] {
    Wanted result;
    for (const PodcastAsset& asset : required) {
      const QString filename = asset.filename();
      const QString recording = asset.recordingId.value_or(QString());
      if (existing.contains(filename)) {
        if (staged.contains(filename)) result.arrived.append({asset, staged[filename]});
      } else {
        // A hold affects only files that are missing. Take a recording with file A on the disk and
        // file B missing: held, it yields just A; not held, it yields A and B and lists B as
        // missing. A file already here thus stays wanted.
        if (held.contains(recording)) continue;
        result.missing[recording].append(asset.id);
      }
      result.files.append({asset.id, filename, {}, asset.metadata()});
    }
    return result;
  });
}

Task<> PodcastAttachmentQueue::cleanFullDisk(std::optional<QString> recordingId) {
  const auto self = shared_from_this();
  // The flag is set before the first suspension, so further reports of a full disk during a
  // cleanup start no second one.
  if (std::exchange(diskFullPending_, true)) co_return;
  remote_->cancelAll();
  // Shared with removeSafe instead of returned, so the count reached so far is still there for the
  // notice when the removal throws halfway.
  const auto kept = std::make_shared<qint64>(0);
  PodcastSyncNotice notice;
  try {
    QStringList incomplete = (co_await evaluate(co_await setup_.repository.getRequired())).missing.keys();
    // The recording that hit the full disk takes part even if the evaluation doesn't list it, for
    // instance because its downloads are held.
    if (recordingId && !incomplete.contains(*recordingId)) incomplete.append(*recordingId);
    co_await copies_->removeSafe(incomplete, kept);
    // With 3 incomplete recordings and 2 kept, one gave up its space, so waiting downloads may try
    // at once. With all 3 kept nothing was gained, and the delays stay.
    if (*kept < incomplete.size()) backoff_->clear();  // There may be room for the others now.
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Disk-full cleanup could not finish"), error);
    notice.cleanupFailed = true;
  }
  notice.protectedCount = *kept;
  diskFullPending_ = false;
  // Lifts the cancelling from above also after a failed cleanup, but not for a queue that was
  // switched off in the meantime.
  if (syncing_->isOn()) remote_->allowAll();
  notices_.emit(notice);
}

// ---- Saving

Task<Attachment> PodcastAttachmentQueue::saveFile(QString fileId, qint64 bytes,
                                                  std::optional<PodcastAsset> asset, Hook hook) {
  const auto self = shared_from_this();
  // The lambda is no coroutine: it only calls save, which takes its arguments by value. The self
  // of this frame keeps the object alive until the step has ended.
  co_return co_await exclusive_->run([=] { return self->save(fileId, bytes, asset, hook); });
}

Task<Attachment> PodcastAttachmentQueue::save(QString fileId, qint64 bytes, std::optional<PodcastAsset> given,
                                              Hook hook) {
  // Without an asset from the caller, the id is looked up among all references; if several match,
  // the last one counts.
  if (!given)
    for (const PodcastAsset& known : co_await setup_.repository.getAssets({.allReferences = true}))
      if (known.id == fileId) given = known;
  if (!given) throw std::invalid_argument("No recording names this file");
  PodcastAsset asset = *given;
  asset.ownerId = setup_.repository.ownerId();
  if (asset.recordingId && !co_await setup_.repository.isEnabled(*asset.recordingId))
    throw LocalCopyRemovalBlocked(false);
  if (!co_await storage_->fileExists(asset.filename())) throw FileError("The saved file isn't in its place");
  backoff_->recordSuccess(asset.id);
  // No data is passed, as the file has to be in its place already. The record and the caller's
  // hook share the transaction of the queue's row, so they are written with it or not at all.
  Attachment saved = co_await queue_->saveFile(
      {asset.id, asset.filename(), QStringLiteral("application/octet-stream"), asset.metadata()}, nullptr,
      [asset, bytes, hook](Transaction& transaction, const Attachment& row) {
        PodcastFilesRepository::recordSavedFile(transaction, asset, bytes);
        if (hook) hook(transaction, row);
      });
  // The row was saved without data, so the returned copy takes its size from the caller.
  saved.size = bytes;
  co_return saved;
}

Task<> PodcastAttachmentQueue::saveReplacementAudio(PodcastAsset asset, QString source, Hook hook) {
  const auto self = shared_from_this();
  co_await exclusive_->run([=] { return self->replaceAudio(asset, source, hook); });
}

Task<> PodcastAttachmentQueue::replaceAudio(PodcastAsset asset, QString source, Hook hook) {
  asset.ownerId = setup_.repository.ownerId();
  if (!asset.recordingId) throw std::invalid_argument("Audio belongs to a recording");
  // Unlike a plain save, which refuses a disabled recording, new audio enables it first. Only when
  // that isn't possible does it throw, before any file is written.
  if (!co_await setup_.repository.setEnabled(*asset.recordingId, true)) throw LocalCopyRemovalBlocked(false);
  remote_->allow(*asset.recordingId);
  co_await queue_->saveFile(
      {asset.id, asset.filename(), QStringLiteral("audio/wav"), asset.metadata()}, readFilePieces(source),
      [asset, hook](Transaction& transaction, const Attachment& row) {
        PodcastFilesRepository::recordSavedFile(transaction, asset, row.size.value_or(0));
        if (hook) hook(transaction, row);
      });
}

// ---- Imports

PodcastAsset PodcastAttachmentQueue::importAsset(const QString& audioId, const QString& extension) const {
  // The extension is lower-cased here as in getLocalAudioFile, so "WAV" and "wav" lead to the same
  // file name.
  return {audioId, setup_.repository.ownerId(), audioId, PodcastAssetKind::Audio, extension.toLower()};
}

Task<> PodcastAttachmentQueue::stageImport(QString audioId, QString source, QString extension) {
  const auto self = shared_from_this();
  const PodcastFilesRepository files = setup_.repository;
  const PodcastAsset asset = importAsset(audioId, extension);
  // Its rows come first: signing out is refused from now on, and nothing else waits while it is copied.
  if (!co_await exclusive_->run([=] { return files.recordStagedImport(asset, 0); }))
    throw LocalCopyRemovalBlocked(false);
  std::exception_ptr failure;
  try {
    const qint64 bytes = co_await storage_->saveFile(asset.filename(), *readFilePieces(source));
    if (co_await exclusive_->run([=] { return files.recordStagedSize(asset.id, bytes); })) co_return;
    throw LocalCopyRemovalBlocked(false);  // It was deleted meanwhile.
  } catch (...) {
    // Kept for later because C++ allows no co_await inside a catch block, and the cleanup has to
    // be awaited before the failure goes on to the caller.
    failure = std::current_exception();
  }
  // None of them may stay: they would hold up every sign-out.
  co_await exclusive_->run([self, asset] { return self->dropStaged(asset); });
  std::rethrow_exception(failure);
}

Task<> PodcastAttachmentQueue::dropStaged(PodcastAsset asset) {
  co_await setup_.repository.forgetImport(asset);
  // A name that isn't safe must never become a path to delete, so then only the record and the
  // working copies go.
  if (asset.hasSafeName()) co_await storage_->deleteFile(asset.filename());
  co_await deleteWorkingCopies(workingCopiesIn(storage_->root()), asset.id);
}

QString PodcastAttachmentQueue::stagedImportFile(const QString& audioId, const QString& extension) const {
  return storage_->path(importAsset(audioId, extension).filename());
}

Task<> PodcastAttachmentQueue::importUploaded(QString audioId) {
  const auto self = shared_from_this();
  co_await exclusive_->run([self, audioId] { return self->setup_.repository.markUploaded(audioId); });
}

Task<> PodcastAttachmentQueue::importFailed(QString audioId) {
  const auto self = shared_from_this();
  co_await exclusive_->run([self, audioId] { return self->dropImport(audioId); });
}

Task<> PodcastAttachmentQueue::dropImport(QString audioId) {
  // Looks the id up among the unfinished imports; one that isn't listed there changes nothing.
  for (const PodcastAsset& asset : co_await setup_.repository.unfinishedImports())
    if (asset.id == audioId) co_await dropStaged(asset);
}

Task<QHash<QString, QString>> PodcastAttachmentQueue::unfinishedImports() {
  const auto self = shared_from_this();
  QHash<QString, QString> files;
  for (const PodcastAsset& asset : co_await setup_.repository.unfinishedImports())
    if (asset.hasSafeName()) files.insert(asset.id, storage_->path(asset.filename()));
  co_return files;
}

// ---- Trying again

Task<> PodcastAttachmentQueue::retryUploads(QString recordingId) {
  const auto self = shared_from_this();
  co_await exclusive_->run(
      [self, recordingId] { return self->retry(self->setup_.repository.clearUploadErrors(recordingId)); });
}

Task<> PodcastAttachmentQueue::retryDownloads(QString recordingId) {
  const auto self = shared_from_this();
  co_await exclusive_->run(
      [self, recordingId] { return self->retry(self->setup_.repository.clearDownloadErrors(recordingId)); });
}

Task<> PodcastAttachmentQueue::retry(Task<> clearErrors) {
  co_await clearErrors;
  backoff_->clear();
  // Comes last, so the restarted queue finds errors and delays already cleared. A queue that is
  // switched off stays off: the retry only prepares its next start.
  if (syncing_->isOn()) co_await syncing_->start();
}

Task<bool> PodcastAttachmentQueue::fetchAnew(QString recordingId) {
  const auto self = shared_from_this();
  co_return co_await exclusive_->run([=] { return self->dropWhatTheCloudHas(recordingId); });
}

Task<bool> PodcastAttachmentQueue::dropWhatTheCloudHas(QString recordingId) {
  QStringList dropped;
  for (const LocalPodcastFile& file : co_await setup_.repository.getInventory(recordingId)) {
    const PodcastAsset& asset = file.asset;
    // Deletes only what can be fetched again. Of a recording with audio, one file safe in the
    // cloud and one not yet uploaded, just the second goes, and the result is true.
    if (!file.remoteSafe || asset.kind == PodcastAssetKind::Audio || !asset.hasSafeName()) continue;
    co_await storage_->deleteFile(asset.filename());
    dropped << asset.id;
  }
  // The rows are requeued after their files are gone, since they are to count as missing.
  co_await setup_.repository.requeueMissing(dropped);
  co_return !dropped.isEmpty();
}

// ---- Local copies

Task<> PodcastAttachmentQueue::restore(QString recordingId) {
  const auto self = shared_from_this();
  co_await copies_->restore(recordingId);
  queue_->wantedChanged();  // It may have been wanted all along, and held back.
}

// ---- Finding files

Task<> PodcastAttachmentQueue::waitForLocal(QString filename) {
  const auto self = shared_from_this();
  const auto news = std::make_shared<SharedResult<>>();
  // Watching begins before the first look at the disk. A file that arrives between the look and
  // the wait has then already set the result, and the wait returns at once.
  const WatchQuery watch = setup_.repository.watchCopies([news] { news->set(); });
  while (!co_await storage_->fileExists(filename)) {
    if (remote_->isAllCancelled()) throw PodcastDownloadCancelled();
    // Each round gets its own 120 s, so the limit is on silence, not on the whole wait: news after
    // 100 s that concerns another file allows up to 120 s more.
    const auto limit = setup_.clock.startTimer(kLongestWaitForLocal,
                                               [news] { news->fail(std::make_exception_ptr(TimedOut())); });
    co_await *news;
    *news = {};
  }
}

QString PodcastAttachmentQueue::getLocalAudioFile(const QString& audioId, const QString& extension) const {
  // Only builds the path and doesn't look whether the file exists.
  return storage_->path(PodcastAsset{.id = audioId, .extension = extension.toLower()}.filename());
}

QString PodcastAttachmentQueue::getLocalAudioFileFromKey(const QString& key,
                                                         const std::optional<QString>& extension) const {
  // The file name without folders and last extension is the id: "a/b/x1.wav" gives "x1".
  return getLocalAudioFile(QFileInfo(key).completeBaseName(), PodcastAsset::audioExtension(key, extension));
}

QSet<QString> stillSyncingAudioIds(const QString& message) {
  // Strips what surrounds an id, such as spaces, quotes or brackets, but stops at the first hex
  // digit. A piece like "and" plus an id keeps its "a" and fails the strict match below.
  static const QRegularExpression wrapping(QStringLiteral("^[^0-9a-fA-F]+|[^0-9a-fA-F]+$"));
  static const QRegularExpression uuid(
      QStringLiteral("^[0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12}$"));
  QSet<QString> ids;
  // Only the message is lower-cased, so kStillSyncing has to be lower case itself. Without the
  // phrase, or without a colon after it, the result is empty.
  const qsizetype phrase = message.toLower().indexOf(QLatin1String(kStillSyncing));
  const qsizetype colon = phrase < 0 ? -1 : message.indexOf(u':', phrase);
  if (colon < 0) return ids;
  for (QString piece : message.mid(colon + 1).split(u',')) {
    piece.remove(wrapping);
    // Ids keep the case they were written in, so the same one in upper and lower case counts as
    // two.
    if (uuid.match(piece).hasMatch()) ids.insert(piece);
  }
  return ids;
}
