/*
 * Finds and deletes what a recording keeps on disk, and maintains the JSON manifest of its healed
 * audio ids. A purge first gathers file ids, from the rows through takeOwnFiles and from the
 * manifest, then deletes files by id, folder by folder, and the orvo rows after that. This order
 * matters, since the rows tell which files to delete and which ones another recording shares. Work
 * on files runs on a worker with its values captured by copy.
 */
#include "app/attachments/recordings/recording_local_files.h"

#include <QCryptographicHash>
#include <QDir>

#include "app/repositories/files/required_files.h"
#include "app/repositories/orvo_repository.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/pending_saves_prefix.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/values/json.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/worker.h"

namespace {

const QString kManifestPrefix = QStringLiteral("healed_audio_ids_");
const QString kJson = QStringLiteral(".json");

// Transcripts are kept apart because they lie in a folder of their own. Both lists belong to the
// caller, who has to await this while they exist.
Task<> addAssetIds(PodcastFilesRepository files, QString recordingId, QStringList& payloads,
                   QStringList& transcripts) {
  for (const PodcastAsset& asset : co_await takeOwnFiles(files, recordingId))
    (asset.kind == PodcastAssetKind::Transcript ? transcripts : payloads).append(asset.id);
}

// For an unsafe id the name is empty and this would be the path of the attachments folder itself,
// so callers check isSafeId before they touch the disk.
QString manifestPath(const QString& storageRoot, const QString& recordingId) {
  return storageRoot + "/attachments/" + healedAudioManifestName(recordingId);
}

/// Reads the manifest and deletes it.
Task<> consumeHealedAudioIds(QString storageRoot, QString recordingId, QStringList& payloads) {
  if (!isSafeId(recordingId)) co_return;
  payloads.append(co_await readHealedAudioIds(storageRoot, recordingId));
  co_await onWorker([manifest = manifestPath(storageRoot, recordingId)] {
    // Removing also fails when there was no manifest, which is normal; a warning is due just when
    // the file is still there.
    if (!QFile::remove(manifest) && QFile::exists(manifest)) AppLogger::warning("Failed to delete manifest");
  });
}

}  // namespace

QString healedAudioManifestName(const QString& recordingId) {
  return isSafeId(recordingId) ? kManifestPrefix + recordingId + kJson : QString();
}

QString pendingSavesJournalName(const QString& recordingId) {
  return isSafeId(recordingId) ? kPendingSavesPrefix + recordingId + kJson : QString();
}

Task<QStringList> recordingsWithHealedAudio(QString storageRoot) {
  co_return co_await onWorker([dir = QDir(storageRoot + "/attachments")] {
    QStringList ids;
    for (const QString& name : dir.entryList({kManifestPrefix + u'*' + kJson}, QDir::Files))
      ids.append(name.mid(kManifestPrefix.size()).chopped(kJson.size()));
    return ids;
  });
}

Task<QStringList> readHealedAudioIds(QString storageRoot, QString recordingId) {
  if (!isSafeId(recordingId)) co_return QStringList();
  co_return co_await onWorker([manifest = manifestPath(storageRoot, recordingId)] {
    QStringList ids;
    if (!QFile::exists(manifest)) return ids;
    try {
      // Parsing ends before the first id is added, so a broken file gives an empty list and not
      // half of one. Entries that aren't strings, or can't be part of a file name, are skipped:
      // ["healed", 3, "../b"] gives "healed".
      const Json list = parseJson(readFile(manifest));
      if (list.is_array())
        for (const Json& id : list)
          if (id.is_string() && isSafeId(id.get<QString>())) ids.append(id.get<QString>());
    } catch (const std::exception& error) {
      AppLogger::warning("Unreadable healed-audio manifest", error);
    }
    return ids;
  });
}

Task<> noteHealedAudio(QString storageRoot, QString recordingId, QString audioId) {
  QStringList ids = co_await readHealedAudioIds(storageRoot, recordingId);
  // An id that is already listed leaves the file untouched. A manifest that couldn't be read
  // counts as empty, and is replaced by a list of this one id.
  if (!isSafeId(recordingId) || ids.contains(audioId)) co_return;
  ids.append(audioId);
  co_await onWorker([=, manifest = manifestPath(storageRoot, recordingId)] {
    writeFileAtomically(manifest, toJsonText(Json(std::vector<QString>(ids.begin(), ids.end()))));
  });
}

// Versions in different recordings can share an audio_key. If r goes and s has an orvo with the
// same key, the files that s requires are assigned to s and dropped from the result, so the caller
// doesn't delete them.
Task<QList<PodcastAsset>> takeOwnFiles(PodcastFilesRepository files, QString recordingId) {
  QList<PodcastAsset> own = co_await files.getAssets({.recordingId = recordingId, .allReferences = true});
  const auto leave = [owner = files.ownerId(), recordingId](Transaction& transaction) {
    AssetList others;
    for (const QString& other : transaction.all(
             "SELECT DISTINCT other.recording_id FROM orvos own JOIN orvos other ON other.audio_key = "
             "own.audio_key AND other.recording_id <> own.recording_id WHERE own.recording_id = ?",
             {recordingId}, [](const Row& row) { return row.text(0); }))
      putRequiredFiles(transaction, owner, RequiredFiles::AllReferences, others, other);
    // Both tables are changed in the transaction that found the other recordings, so they can't
    // disagree about the owner of a file. An id without a row in a table changes nothing there.
    for (const PodcastAsset& asset : others.assets()) {
      transaction.run("UPDATE local_podcast_files SET recording_id = ? WHERE id = ?",
                      {asset.recordingId, asset.id});
      transaction.run("UPDATE podcast_attachments SET meta_data = ? WHERE id = ?",
                      {asset.metadata(), asset.id});
    }
    return others;
  };
  const AssetList others = co_await files.database()->write(leave);
  own.removeIf([&](const PodcastAsset& asset) { return others.contains(asset.id); });
  co_return own;
}

Task<> deleteAttachmentPayloads(QString folder, QStringList fileIds) {
  if (fileIds.isEmpty()) co_return;
  co_await onWorker([dir = QDir(folder), ids = QSet<QString>(fileIds.begin(), fileIds.end())] {
    for (const QString& name : dir.entryList(QDir::Files | QDir::Hidden)) {
      // The id is what stands before the first dot, so "a.wav.peaks" belongs to "a" and "ab.wav"
      // doesn't. Names without a dot (-1) or starting with one (0) are left alone.
      const qsizetype dot = name.indexOf(u'.');
      if (dot > 0 && ids.contains(name.left(dot)) && !QFile::remove(dir.filePath(name)))
        AppLogger::warning("Failed to delete " + name);
    }
  });
}

Task<> purgeLocalFilesForRecording(PodcastFilesRepository files, QString recordingId, QString storageRoot) {
  QStringList payloads, transcripts;
  // Has to come before the orvo rows are deleted, because the shared audio is found through them.
  // If it fails, the later steps work with the ids gathered so far.
  co_await bestEffort(addAssetIds(files, recordingId, payloads, transcripts),
                      "Could not list orvo files for " + recordingId);
  co_await bestEffort(consumeHealedAudioIds(storageRoot, recordingId, payloads),
                      "Could not read healed-audio manifest for " + recordingId);
  co_await bestEffort(deleteAttachmentPayloads(storageRoot + "/attachments", payloads),
                      "Could not delete the files of " + recordingId);
  // Waveforms are named after the audio's id, as in "a.480.peaks", so the same ids serve for this
  // folder.
  co_await bestEffort(deleteAttachmentPayloads(AppPaths::waveformCache(files.ownerId()), payloads),
                      "Could not delete the waveforms of " + recordingId);
  co_await bestEffort(deleteAttachmentPayloads(storageRoot + "/transcripts", transcripts),
                      "Could not delete the transcript of " + recordingId);
  co_await bestEffort(OrvoRepository(files.database()).deleteForRecording(files.ownerId(), recordingId),
                      "Failed to delete orvo rows for " + recordingId);
  // The folder is named by a hash in hex, so this works for an id that couldn't be part of a file
  // name, too.
  const QString journal = storageRoot + "/attachments/assistant_commands/" +
                          QCryptographicHash::hash(recordingId.toUtf8(), QCryptographicHash::Sha256).toHex();
  co_await bestEffort(onWorker([journal] {
                        // A folder that doesn't exist counts as removed. The exception turns a
                        // partial removal into a failure that bestEffort can log.
                        if (!QDir(journal).removeRecursively())
                          throw FileError("not everything could be deleted");
                      }),
                      "Could not remove the recording command journal");
}
