/*
 * Adds up what the account's files take on the disk, and whose they are. read() first collects
 * rows from the database, then hands them to a worker, where ownersOf() turns them into lookup
 * tables and measure() walks the media folders against these. Files are matched by name or path,
 * so one without a known owner counts towards appBytes but towards no recording or preparation.
 */
#include "app/attachments/disk_use/podcast_storage_service.h"

#include <QDirIterator>

#include "app/attachments/multitrack/preparation_files.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/working_copies.h"
#include "core/files/files.h"
#include "core/waiting/worker.h"

namespace {

/// Whose file is whose, by file names.
struct Owners {
  QHash<QString, QString> recordings;     ///< By the path below the storage root.
  QHash<QString, QString> workingCopies;  ///< By the beginning of a working copy's name.
  QHash<QString, QString> preparations;   ///< By the name in the folder "multitrack".
};

// Tries the beginnings that end before an underscore, shortest first, since an id may contain
// underscores itself: for "a_b_1.wav" it looks up "a", then "a_b". The result is empty when none
// is known.
QString workingCopyOwner(const Owners& owners, const QString& name) {
  for (qsizetype end = name.indexOf(u'_'); end >= 0; end = name.indexOf(u'_', end + 1))
    if (const auto owner = owners.workingCopies.constFind(name.left(end));
        owner != owners.workingCopies.cend())
      return *owner;
  return {};
}

void measure(PodcastStorageSnapshot& snapshot, const Owners& owners, const QString& root) {
  QHash<QString, qint64> ofRecording, multitrack;
  for (const QString& tree : AppPaths::mediaTrees()) {
    const QDir folder(root + u'/' + tree);
    if (!folder.exists()) continue;
    // A folder that doesn't exist holds nothing, but one that can't be read would make the totals
    // too low without a sign, so it ends the reading.
    if (!folder.isReadable()) throw FileError("A media folder can't be read");
    QDirIterator files(folder.path(), QDir::Files | QDir::Hidden | QDir::NoSymLinks,
                       QDirIterator::Subdirectories);
    while (files.hasNext()) {
      files.next();
      const qint64 bytes = files.fileInfo().size();
      const QString name = files.fileName();
      snapshot.appBytes += bytes;
      if (tree == QLatin1String("multitrack")) {
        multitrack[name] = bytes;
        if (const QString owner = owners.preparations.value(name); !owner.isEmpty())
          snapshot.multitrackBytes[owner] += bytes;
      }
      QString owner;
      if (tree == QLatin1String("audio_working_copies")) owner = workingCopyOwner(owners, name);
      // The root and the slash after it are cut off to get the key: with the root /d,
      // /d/audio/x.m4a is looked up as audio/x.m4a. Working copies without a known owner get here
      // too.
      if (owner.isEmpty()) owner = owners.recordings.value(files.filePath().mid(root.size() + 1));
      if (!owner.isEmpty()) ofRecording[owner] += bytes;
    }
  }
  // Replaces the size that a copy came with by what was found, which is 0 if no file was.
  for (PodcastLocalCopy& copy : snapshot.copies) copy.bytes = ofRecording.value(copy.recordingId);
  for (const MultitrackPreparation& preparation : snapshot.preparations)
    if (std::ranges::all_of(preparation.files(), [&](const PreparationFile& file) {
          // The fallback is -1, so that a missing file can't pass for one of 0 bytes.
          return multitrack.value(nameOf(file), -1) == file.bytes;
        }))
      snapshot.completeMultitrack.insert(preparation.id);
}

Owners ownersOf(const PodcastStorageSnapshot& snapshot, const QList<PodcastAsset>& assets) {
  Owners owners;
  // Where two assets have the same file name the later one wins; read() puts the inventory last.
  for (const PodcastAsset& asset : assets)
    if (asset.recordingId && asset.hasSafeName())
      owners.recordings.insert(asset.filename(), *asset.recordingId);
  for (const PodcastLocalCopy& copy : snapshot.copies)
    owners.workingCopies.insert(sanitiseIdForFilename(copy.recordingId), copy.recordingId);
  for (const MultitrackPreparation& preparation : snapshot.preparations)
    for (const QString& name : namesOf(preparation)) owners.preparations.insert(name, preparation.id);
  return owners;
}

/// Thousands of recordings take a while to let go: the thread that shows them shouldn't.
void letGo(const PodcastStorageSnapshot* snapshot) {
  workerPool()->start([snapshot] { delete snapshot; });
}

}  // namespace

Task<std::shared_ptr<const PodcastStorageSnapshot>> PodcastStorageService::read() const {
  const Setup setup = setup_;
  PodcastStorageSnapshot snapshot;
  snapshot.copies = co_await setup.files.getCopies();
  snapshot.recordings = co_await setup.files.getRecordings();
  snapshot.preparations = co_await setup.multitrack.getAll(MultitrackRepository::WithTrash);
  const QSet<QString> waiting = co_await setup.multitrack.getWaitingForUpload();
  QList<PodcastAsset> assets = co_await setup.files.getAssets({.allReferences = true});
  for (const LocalPodcastFile& file : co_await setup.files.getInventory()) assets.append(file.asset);
  // When the volume's usage can't be had, both figures stay absent and the reading goes on.
  try {
    const VolumeUsage volume = co_await setup.volumeUsage(setup.storageRoot);
    snapshot.volumeFreeBytes = volume.freeBytes;
    snapshot.volumeTotalBytes = volume.totalBytes;
  } catch (const std::exception&) {
  }
  co_return co_await onWorker(
      [snapshot = std::move(snapshot), waiting, assets, root = setup.storageRoot]() mutable {
        for (const MultitrackPreparation& preparation : snapshot.preparations)
          if (!waiting.contains(preparation.id)) snapshot.removableMultitrack.insert(preparation.id);
        measure(snapshot, ownersOf(snapshot, assets), root);
        return std::shared_ptr<const PodcastStorageSnapshot>(new PodcastStorageSnapshot(std::move(snapshot)),
                                                             letGo);
      });
}
