#include "app/attachments/recordings/podcast_local_copies.h"

#include "app/attachments/recordings/recording_local_files.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/working_copies.h"
#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {

constexpr int kComparedAtOnce = 4;

/// The files that the recording's rows name, and those that are on record here.
struct RecordingFileNames {
  QSet<QString> names;
  QSet<QString> ids;
};

Task<RecordingFileNames> filesOf(PodcastFilesRepository files, QString recordingId) {
  QList<PodcastAsset> assets = co_await takeOwnFiles(files, recordingId);
  for (const LocalPodcastFile& file : co_await files.getInventory(recordingId)) assets.append(file.asset);
  RecordingFileNames result;
  for (const PodcastAsset& asset : assets) {
    result.ids.insert(asset.id);
    if (asset.kind != PodcastAssetKind::WorkingCopy && asset.hasSafeName())
      result.names.insert(asset.filename());
  }
  co_return result;
}

/// Names that are empty or lead elsewhere are passed over.
Task<> deleteFiles(std::shared_ptr<AtomicLocalStorage> storage, QSet<QString> names) {
  QStringList paths;
  for (const QString& name : co_await storage->existingFiles(names.values())) {
    co_await storage->deleteFile(name);
    paths << storage->path(name);
  }
  co_await deleteChannelProbes(storage->root(), paths);
}

/// One recording's rows are found much faster than those of all.
std::optional<QString> onlyOne(const QStringList& recordingIds) {
  return recordingIds.size() == 1 ? std::optional(recordingIds.first()) : std::nullopt;
}

/// Files of earlier versions whose copy in the cloud has yet to be checked.
Task<QList<PodcastAsset>> unverifiedFiles(PodcastFilesRepository files, QStringList recordingIds) {
  const QSet<QString> asked(recordingIds.begin(), recordingIds.end());
  QList<PodcastAsset> assets;
  for (const LocalPodcastFile& file : co_await files.getInventory(onlyOne(recordingIds)))
    if (file.unverified && file.asset.recordingId && asked.contains(*file.asset.recordingId))
      assets.append(file.asset);
  co_return assets;
}

/// Recordings whose files can't go.
struct Unsafe {
  QSet<QString> recordings;
  QHash<QString, QString> ifTheseExist;  ///< By file name: recordings that can't go if it is here.
};

Unsafe weigh(const QStringList& recordingIds, const QList<LocalPodcastFile>& inventory,
             const QList<Attachment>& uploads, const QList<PodcastAsset>& named) {
  Unsafe result;
  QSet<QString> safeFiles, queuedFiles;
  for (const LocalPodcastFile& file : inventory) {
    if (file.remoteSafe) safeFiles.insert(file.asset.id);
    if (file.isUnsafe() && file.asset.recordingId) result.recordings.insert(*file.asset.recordingId);
  }
  for (const Attachment& upload : uploads) queuedFiles.insert(upload.id);
  const QSet<QString> asked(recordingIds.begin(), recordingIds.end());
  for (const PodcastAsset& asset : named) {
    if (!asset.recordingId || !asked.contains(*asset.recordingId)) continue;
    if (queuedFiles.contains(asset.id)) result.recordings.insert(*asset.recordingId);
    if (!safeFiles.contains(asset.id)) result.ifTheseExist.insert(asset.filename(), *asset.recordingId);
  }
  for (const QString& id : recordingIds) result.ifTheseExist.insert(pendingSavesJournalName(id), id);
  return result;
}

Task<> verifyInTurn(std::shared_ptr<PodcastRemoteStorage> remote,
                    std::shared_ptr<QList<PodcastAsset>> assets) {
  while (!assets->isEmpty()) co_await remote->verifyRemoteCopy(assets->takeFirst());
}

}  // namespace

// ---- What may go

Task<QSet<QString>> PodcastLocalCopies::inWork(QStringList recordingIds) {
  QSet<QString> result;
  for (const QString& id : recordingIds)
    if (co_await EditorHandleInvalidator::hasPendingWork(id)) result.insert(id);
  co_return result;
}

Task<QStringList> PodcastLocalCopies::unsafe(QStringList recordingIds, bool verifyLegacyFiles) {
  const PodcastFilesRepository files = setup_.repository;
  if (co_await files.hasUnmigratedUploads()) co_return recordingIds;
  if (verifyLegacyFiles) co_await verifyLegacy(recordingIds);

  const auto only = onlyOne(recordingIds);
  const QList<LocalPodcastFile> inventory = co_await files.getInventory(only);
  const QList<Attachment> uploads = co_await files.pendingUploads();
  const QList<PodcastAsset> named = co_await files.getAssets({.recordingId = only, .allReferences = true});
  Unsafe found = co_await onWorker([=] { return weigh(recordingIds, inventory, uploads, named); });
  found.recordings += co_await files.pendingRecordingChanges();
  for (const QString& name : co_await setup_.storage->existingFiles(found.ifTheseExist.keys()))
    found.recordings.insert(found.ifTheseExist[name]);
  recordingIds.removeIf([&](const QString& id) { return !found.recordings.contains(id); });
  co_return recordingIds;
}

Task<> PodcastLocalCopies::verifyLegacy(QStringList recordingIds) {
  const auto assets =
      std::make_shared<QList<PodcastAsset>>(co_await unverifiedFiles(setup_.repository, recordingIds));
  std::vector<Task<>> running;
  for (int i = 0; i < kComparedAtOnce; i++) running.push_back(verifyInTurn(setup_.remote, assets));
  for (Task<>& task : running) co_await task;
}

Task<LocalCopyRemovalBlocked> PodcastLocalCopies::blockedRemoval(QStringList recordingIds) {
  co_return LocalCopyRemovalBlocked(!(co_await unverifiedFiles(setup_.repository, recordingIds)).isEmpty());
}

// ---- Removing copies

Task<> PodcastLocalCopies::remove(QString recordingId) { return removeCopies({recordingId}, nullptr); }

Task<> PodcastLocalCopies::removeSafe(QStringList recordingIds, std::shared_ptr<qint64> kept) {
  return removeCopies(recordingIds, kept);
}

Task<> PodcastLocalCopies::removeCopies(QStringList recordingIds, std::shared_ptr<qint64> kept) {
  const auto self = shared_from_this();
  const bool keepUnsafe = kept != nullptr;
  const QSet<QString> busy = co_await inWork(recordingIds);
  Marked marked = co_await setup_.exclusive->run(
      [self, recordingIds, busy, keepUnsafe] { return self->mark(recordingIds, busy, keepUnsafe); });
  // From here on nothing more is saved for them. What was edited in the meantime keeps its files.
  QStringList released;
  for (const QString& id : marked.removable) {
    if (co_await EditorHandleInvalidator::hasPendingWork(id)) {
      setup_.remote->allow(id);
      co_await setup_.repository.setEnabled(id, true);
      marked.kept.append(id);
    } else {
      co_await EditorHandleInvalidator::disposeForRecording(id);
      released.append(id);
    }
  }
  if (kept) *kept = marked.kept.size();
  co_await parked(released, [self, released] { return self->cleanAll(released); });
  if (!keepUnsafe && !marked.kept.isEmpty()) throw LocalCopyRemovalBlocked(false);
}

Task<PodcastLocalCopies::Marked> PodcastLocalCopies::mark(QStringList recordingIds, QSet<QString> busy,
                                                          bool keepUnsafe) {
  const QStringList blocked = co_await unsafe(recordingIds, !keepUnsafe);
  Marked result;
  for (const QString& id : recordingIds)
    (busy.contains(id) || blocked.contains(id) ? result.kept : result.removable).append(id);
  if (!keepUnsafe && !result.kept.isEmpty()) throw co_await blockedRemoval(result.kept);
  setup_.remote->cancelRecordings(QSet<QString>(result.removable.begin(), result.removable.end()));
  for (const QString& id : result.removable) co_await setup_.repository.setEnabled(id, false, true);
  co_return result;
}

Task<> PodcastLocalCopies::cleanAll(QStringList recordingIds) {
  const auto self = shared_from_this();
  const QStringList pending = co_await setup_.repository.pendingCleanup();
  recordingIds.removeIf([&](const QString& id) { return !pending.contains(id); });  // wanted again meanwhile
  if (recordingIds.isEmpty()) co_return;
  co_await setup_.syncing->pauseFor([self, recordingIds] { return self->cleanEach(recordingIds); });
}

Task<> PodcastLocalCopies::cleanEach(QStringList recordingIds) {
  for (const QString& id : recordingIds) co_await clean(id);
}

Task<> PodcastLocalCopies::clean(QString recordingId) {
  const PodcastFilesRepository files = setup_.repository;
  RecordingFileNames own = co_await filesOf(files, recordingId);
  own.names.insert(healedAudioManifestName(recordingId));
  co_await deleteFiles(setup_.storage, own.names);
  co_await deleteWorkingCopies(workingCopiesIn(setup_.storage->root()), recordingId);
  for (const LocalPodcastFile& file : co_await files.getInventory(recordingId))
    co_await files.forgetFile(file.asset.id);
  co_await files.setEnabled(recordingId, false);
  setup_.downloads->forgetTag(recordingId);
}

Task<> PodcastLocalCopies::finishRemoval(QString recordingId, bool verifyLegacy) {
  const auto self = shared_from_this();
  if (co_await EditorHandleInvalidator::hasPendingWork(recordingId)) throw LocalCopyRemovalBlocked(false);
  co_await EditorHandleInvalidator::disposeForRecording(recordingId);
  co_await parked({recordingId},
                  [self, recordingId, verifyLegacy] { return self->cleanIfSafe(recordingId, verifyLegacy); });
}

Task<> PodcastLocalCopies::cleanIfSafe(QString recordingId, bool verifyLegacy) {
  if (!(co_await unsafe({recordingId}, verifyLegacy)).isEmpty()) throw co_await blockedRemoval({recordingId});
  co_await cleanAll({recordingId});
}

Task<> PodcastLocalCopies::restore(QString recordingId) {
  const auto self = shared_from_this();
  if ((co_await setup_.repository.pendingCleanup()).contains(recordingId))
    co_await finishRemoval(recordingId, true);
  const bool isWanted = co_await setup_.exclusive->run([self, recordingId] {
    self->setup_.remote->allow(recordingId);
    return self->setup_.repository.setEnabled(recordingId, true);
  });
  if (!isWanted) throw std::runtime_error("The recording is being deleted");
}

Task<> PodcastLocalCopies::parked(QStringList recordingIds, std::function<Task<>()> step) {
  const auto self = shared_from_this();
  if (recordingIds.isEmpty() || !parkRecording) co_return co_await setup_.exclusive->run(step);
  const QString first = recordingIds.takeFirst();
  co_await parkRecording(first, [self, recordingIds, step] { return self->parked(recordingIds, step); });
}

// ---- Deleting recordings

Task<> PodcastLocalCopies::permanentlyDelete(QString recordingId) {
  const auto self = shared_from_this();
  co_await setup_.repository.markDeleting(recordingId);
  co_await stopProducers(recordingId);
  co_await parked({recordingId}, [self, recordingId] {
    self->setup_.remote->cancelRecordings({recordingId});
    return self->setup_.syncing->pauseFor([self, recordingId] { return self->purge(recordingId); });
  });
}

Task<> PodcastLocalCopies::deletedElsewhere(QStringList recordingIds) {
  const auto self = shared_from_this();
  for (const QString& id : recordingIds) {
    if (co_await setup_.repository.isDeleting(id)) continue;  // It was deleted here.
    co_await EditorHandleInvalidator::disposeForRecording(id);
    co_await deleteWorkingCopies(workingCopiesIn(setup_.storage->root()), id);
  }
}

Task<> PodcastLocalCopies::stopProducers(QString recordingId) {
  co_await EditorHandleInvalidator::disposeForRecording(recordingId);
  co_await EditorHandleInvalidator::clearPendingSaves(recordingId);
  if (deleteMultitrackForRecording) co_await deleteMultitrackForRecording(recordingId);
}

Task<> PodcastLocalCopies::purge(QString recordingId) {
  const PodcastFilesRepository files = setup_.repository;
  if (!co_await files.isDeleting(recordingId))  // Recovered meanwhile.
    co_return setup_.remote->allow(recordingId);
  RecordingFileNames own = co_await filesOf(files, recordingId);
  own.names.insert(pendingSavesJournalName(recordingId));
  for (const Attachment& row : co_await files.recordingAttachments(recordingId))
    own.names.insert(row.localName());
  // Without their rows, nothing can transfer the files any more.
  co_await files.discardAttachments(recordingId, own.ids);
  co_await deleteFiles(setup_.storage, own.names);
  co_await purgeLocalFilesForRecording(files, recordingId, setup_.storage->root());
  co_await deleteWorkingCopies(workingCopiesIn(setup_.storage->root()), recordingId);
  co_await files.finishDeleting(recordingId);
  setup_.downloads->forgetTag(recordingId);
}

Task<> PodcastLocalCopies::finishPendingDeletions() {
  const auto self = shared_from_this();
  for (const QString& id : co_await setup_.repository.pendingDeletions()) {
    try {
      co_await permanentlyDelete(id);
    } catch (const std::exception& error) {
      AppLogger::warning("Could not finish the deletion of " + id, error);
    }
  }
}

Task<> PodcastLocalCopies::finishPendingRemovals() {
  const auto self = shared_from_this();
  for (const QString& id : co_await setup_.repository.pendingCleanup()) {
    try {
      co_await finishRemoval(id, false);
    } catch (const std::exception& error) {
      AppLogger::warning("Could not finish removing the local copy of " + id, error);
    }
  }
}

// ---- Wiping everything

Task<> PodcastLocalCopies::ensureSafeToWipe() {
  const auto self = shared_from_this();
  const QStringList ids = (co_await setup_.repository.getCopies()).keys();
  const QSet<QString> busy = co_await inWork(ids);
  co_await setup_.exclusive->run([self, ids, busy] { return self->throwUnlessSafeToWipe(ids, busy); });
}

Task<bool> PodcastLocalCopies::hasPendingUploads(bool withFiles) {
  const PodcastFilesRepository files = setup_.repository;
  if (withFiles && !(co_await files.pendingUploads()).isEmpty()) co_return true;
  co_return co_await files.hasPendingChanges() || co_await files.hasUnmigratedUploads() ||
      co_await files.hasPendingAvatarUploads();
}

Task<> PodcastLocalCopies::throwUnlessSafeToWipe(QStringList recordingIds, QSet<QString> busy) {
  if (!busy.isEmpty() || co_await hasPendingUploads(true)) throw LocalCopyRemovalBlocked(false);
  const QStringList blocked = co_await unsafe(recordingIds, true);
  if (!blocked.isEmpty()) throw co_await blockedRemoval(blocked);
  if (co_await hasPendingUploads(false)) throw LocalCopyRemovalBlocked(false);  // Comparing took its time.
}
