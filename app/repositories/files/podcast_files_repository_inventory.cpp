// The files that are here, and the state of the copies that follows from them.
#include "app/models/recording_status.h"
#include "app/repositories/files/podcast_files_repository.h"
#include "app/repositories/files/podcast_files_rows.h"
#include "app/repositories/files/required_files.h"
#include "app/repositories/recording_list_columns.h"
#include "sync/upload_order.h"

namespace {

// Keeps the list of files that are on this computer, in local_podcast_files, and derives from it
// how complete each recording's copy is. Writes go through recordFile, which never lowers
// remote_safe; recordSavedFile resets it for new content and markUploaded raises it after a
// transfer. An import is entered by recordStagedImport with awaiting_reference set, and ends with
// adoptStagedImport or forgetImport. getCopies combines the list with the sync intents, the needed
// files and the changes waiting in ps_crud, and watchCopies tells when to ask again.
QList<LocalPodcastFile> inventory(Reader& reader, const QString& ownerId,
                                  const std::optional<QString>& recording) {
  QList<LocalPodcastFile> files;
  const auto read = [&](const Row& row) {
    // A row that gives no asset is left out. remote_safe becomes two flags, uploaded and
    // unverified; a file still to be sent has neither.
    if (auto asset = assetFromInventory(row, ownerId))
      files.append({std::move(*asset), row.integer("bytes"), row.integer("remote_safe") == 1,
                    row.integer("remote_safe") == kUnverifiedFile, row.optionalText("upload_error")});
  };
  if (recording)
    reader.each("SELECT * FROM local_podcast_files WHERE owner_id = ? AND recording_id = ?",
                {ownerId, *recording}, read);
  else
    reader.each("SELECT * FROM local_podcast_files WHERE owner_id = ?", {ownerId}, read);
  return files;
}

QSet<QString> recordingsWithPendingChanges(Reader& reader, const QString& ownerId) {
  QSet<QString> ids;
  // The recording is found in three ways, in this order: a change to a recording names it by its
  // own id, a change to orvos may carry recording_id, and otherwise the row in orvos is looked up.
  // The last is needed for an update that leaves recording_id out. If that row is gone as well,
  // the result is NULL and is skipped below.
  reader.each(
      "SELECT DISTINCT coalesce(CASE WHEN json_extract(data, '$.type') = 'recordings' THEN "
      "json_extract(data, '$.id') END, json_extract(data, '$.data.recording_id'), (SELECT recording_id FROM "
      "orvos WHERE id = json_extract(data, '$.id') AND owner_id = ?)) FROM ps_crud WHERE json_extract(data, "
      "'$.type') IN ('recordings', 'orvos')",
      {ownerId}, [&](const Row& row) {
        if (!row.isNull(0)) ids.insert(row.text(0));
      });
  return ids;
}

QHash<QString, PodcastLocalCopy> copies(Reader& reader, const QString& ownerId) {
  QHash<QString, PodcastLocalCopy> result;
  const QSet<QString> pending = recordingsWithPendingChanges(reader, ownerId);
  // This pass creates the entries; the two after it only add to them. A recording without an
  // intent row therefore has no copy, whatever files it has.
  reader.each(
      "SELECT id, enabled, cleanup_pending, download_error FROM podcast_sync_intent WHERE owner_id = ?",
      {ownerId}, [&](const Row& row) {
        PodcastLocalCopy copy;
        copy.recordingId = row.text(0);
        copy.enabled = row.integer(1) == 1;
        copy.cleanupPending = row.integer(2) == 1;
        // An error left over from a time when the copy was enabled doesn't count once it is
        // disabled.
        copy.downloadFailed = copy.enabled && !row.isNull(3);
        copy.uploadPending = pending.contains(copy.recordingId);
        result.insert(copy.recordingId, copy);
      });
  QSet<QString> local;
  reader.each("SELECT id, recording_id, bytes, remote_safe, kind FROM local_podcast_files WHERE owner_id = ?",
              {ownerId}, [&](const Row& row) {
                // Noted before the check of the recording, so the file counts as present below
                // even if its own row leads to no copy.
                local.insert(row.text(0));
                const auto copy = result.find(row.text(1));
                if (copy == result.end()) return;
                copy->bytes += row.integer(2);
                // Anything but 1 counts as still to be sent, except a working copy. Files of 1000
                // bytes with remote_safe 1 and 500 bytes with 0 give 1500 bytes and a pending
                // upload.
                if (row.integer(3) != 1 && row.text(4) != u"workingCopy") copy->uploadPending = true;
              });
  // Only needed files are counted, so filesLocal can't exceed filesNeeded. Other local files show
  // up in bytes alone.
  for (const PodcastAsset& asset : neededAssets(reader, ownerId)) {
    const auto copy = result.find(asset.recordingId.value_or(QString()));
    if (copy == result.end()) continue;
    copy->filesNeeded++;
    if (local.contains(asset.id)) copy->filesLocal++;
  }
  return result;
}

}  // namespace

// ---- The files that are here

Task<> PodcastFilesRepository::recordFile(PodcastAsset asset, qint64 bytes, bool remoteSafe) const {
  // The owner is set here, whatever the asset says. The overload for a running transaction uses
  // the asset's owner as given.
  asset.ownerId = ownerId_;
  return database_->write(
      [=](Transaction& transaction) { recordFile(transaction, asset, bytes, remoteSafe); });
}

void PodcastFilesRepository::recordFile(Transaction& transaction, const PodcastAsset& asset, qint64 bytes,
                                        bool remoteSafe) {
  // MAX keeps what was known: a row with remote_safe 1 that is recorded again with false stays at
  // 1. Columns that aren't named, such as upload_error and awaiting_reference, fall back to their
  // defaults because the row is replaced.
  transaction.run(
      "INSERT OR REPLACE INTO local_podcast_files (id, owner_id, recording_id, kind, extension, bytes, "
      "remote_safe) VALUES (?1, ?2, ?3, ?4, ?5, ?6, MAX(?7, COALESCE((SELECT remote_safe FROM "
      "local_podcast_files WHERE id = ?1 AND owner_id = ?2), 0)))",
      {asset.id, asset.ownerId, asset.recordingId, nameOf(asset.kind), asset.extension, bytes, remoteSafe});
}

void PodcastFilesRepository::recordSavedFile(Transaction& transaction, const PodcastAsset& asset,
                                             qint64 bytes) {
  recordFile(transaction, asset, bytes);
  // The content is new, so the copy sent earlier no longer matches. This has to follow recordFile,
  // whose MAX would otherwise keep the 1.
  transaction.run("UPDATE local_podcast_files SET remote_safe = 0 WHERE id = ? AND owner_id = ?",
                  {asset.id, asset.ownerId});
  transaction.run("UPDATE podcast_attachments SET size = ? WHERE id = ?", {bytes, asset.id});
  // An edit can be opened once all sound of the recording is there, too.
  sendAfterFiles(transaction,
                 transaction.all("SELECT id FROM local_podcast_files WHERE id = ?1 OR (recording_id = ?2 AND "
                                 "remote_safe = 0 AND kind IN ('audio', 'units'))",
                                 {asset.id, asset.recordingId}, [](const Row& row) { return row.text(0); }));
}

Task<> PodcastFilesRepository::markUploaded(QString fileId) const {
  return execute("UPDATE local_podcast_files SET remote_safe = 1 WHERE id = ? AND owner_id = ?", {fileId});
}

Task<> PodcastFilesRepository::markUploaded(Attachment transferred) const {
  // The file counts as uploaded only if its attachment row hasn't changed since the transfer. If
  // the transfer carried timestamp 100 and the row now has 200, remote_safe stays as it is and the
  // newer content is still to be sent. A missing attachment row is no obstacle.
  return database_->execute(
      "UPDATE local_podcast_files SET remote_safe = 1 WHERE id = ?1 AND owner_id = ?2 AND NOT EXISTS (SELECT "
      "1 FROM podcast_attachments WHERE id = ?1 AND ifnull(timestamp, 0) <> ?3)",
      {transferred.id, ownerId_, transferred.timestamp});
}

Task<> PodcastFilesRepository::forgetFile(QString fileId) const {
  return execute("DELETE FROM local_podcast_files WHERE id = ? AND owner_id = ?", {fileId});
}

Task<QList<LocalPodcastFile>> PodcastFilesRepository::getInventory(std::optional<QString> recordingId) const {
  return database_->read(
      [owner = ownerId_, recordingId](Reader& reader) { return inventory(reader, owner, recordingId); });
}

Task<bool> PodcastFilesRepository::recordStagedImport(PodcastAsset asset, qint64 bytes) const {
  asset.ownerId = ownerId_;
  return database_->write([=](Transaction& transaction) {
    // If the intent can't be set, the import is turned down before anything is recorded. An asset
    // without a recording uses its own id for the intent.
    if (!setIntent(transaction, asset.ownerId, asset.recordingId.value_or(asset.id), true)) return false;
    recordFile(transaction, asset, bytes);
    // Must come after recordFile, which replaces the row and would clear the column.
    transaction.run("UPDATE local_podcast_files SET awaiting_reference = 1 WHERE id = ? AND owner_id = ?",
                    {asset.id, asset.ownerId});
    return true;
  });
}

Task<QList<PodcastAsset>> PodcastFilesRepository::unfinishedImports() const {
  return database_->write([owner = ownerId_](Transaction& transaction) {
    // An import whose recording has reached Transcoding or a later status needs no further upload,
    // so it is settled before the rest is listed. awaiting_reference stays set, so stagedImports
    // still returns it until adoptStagedImport clears it.
    transaction.run(
        "UPDATE local_podcast_files SET remote_safe = 1 WHERE owner_id = ?1 AND awaiting_reference = 1 AND "
        "remote_safe IS NOT 1 AND recording_id IN (SELECT id FROM recordings WHERE owner_id = ?1 AND "
        "CAST(status AS INTEGER) >= ?2)",
        {owner, codeOf(RecordingStatus::Transcoding)});
    QList<PodcastAsset> unfinished;
    transaction.each(
        "SELECT * FROM local_podcast_files WHERE owner_id = ? AND awaiting_reference = 1 AND remote_safe IS "
        "NOT 1",
        {owner}, [&](const Row& row) {
          if (const auto asset = assetFromInventory(row, owner)) unfinished.append(*asset);
        });
    return unfinished;
  });
}

Task<> PodcastFilesRepository::forgetImport(PodcastAsset asset) const {
  return database_->write([asset, owner = ownerId_](Transaction& transaction) {
    transaction.run("DELETE FROM local_podcast_files WHERE id = ? AND owner_id = ?", {asset.id, owner});
    // The intent goes only if no recording has come of the import. One marked for deletion stays,
    // because finishDeleting depends on the mark.
    transaction.run(
        "DELETE FROM podcast_sync_intent WHERE id = ?1 AND owner_id = ?2 AND delete_pending IS NOT 1 AND NOT "
        "EXISTS (SELECT 1 FROM recordings WHERE id = ?1)",
        {asset.recordingId, owner});
  });
}

Task<bool> PodcastFilesRepository::recordStagedSize(QString fileId, qint64 bytes) const {
  return database_->write([=, owner = ownerId_](Transaction& transaction) {
    const SqlValues file = {fileId, owner};
    // The size is appended to a copy of the values, so file still holds just the two that the
    // count below needs. The count tells the caller whether the import is still listed.
    transaction.run("UPDATE local_podcast_files SET bytes = ?3 WHERE id = ?1 AND owner_id = ?2",
                    SqlValues(file) << bytes);
    return transaction.number("SELECT count(*) FROM local_podcast_files WHERE id = ? AND owner_id = ?",
                              file) > 0;
  });
}

Task<QHash<QString, qint64>> PodcastFilesRepository::stagedImports() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    QHash<QString, qint64> staged;
    reader.each("SELECT * FROM local_podcast_files WHERE owner_id = ? AND awaiting_reference = 1", {owner},
                [&](const Row& row) {
                  const auto asset = assetFromInventory(row, owner);
                  if (asset && asset->hasSafeName()) staged.insert(asset->filename(), row.integer("bytes"));
                });
    return staged;
  });
}

Task<> PodcastFilesRepository::adoptStagedImport(PodcastAsset asset, qint64 bytes) const {
  asset.ownerId = ownerId_;
  return database_->write([=](Transaction& transaction) {
    // An attachment row that exists already is kept. The import leaves the staged state in the
    // same transaction, so it is never without both.
    adoptAttachment(transaction, asset, {.synced = true, .local = true, .bytes = bytes});
    transaction.run(
        "UPDATE local_podcast_files SET awaiting_reference = NULL, remote_safe = 1 WHERE id = ? AND owner_id "
        "= ?",
        {asset.id, asset.ownerId});
  });
}

// ---- The state of the copies

Task<QList<Recording>> PodcastFilesRepository::getRecordings() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    // deleted_at isn't tested, so recordings in the trash are included.
    return reader.all(
        "SELECT " + kRecordingListColumns + " FROM recordings WHERE owner_id = ? ORDER BY created_at DESC",
        {owner}, RecordingReader());
  });
}

Task<QHash<QString, PodcastLocalCopy>> PodcastFilesRepository::getCopies() const {
  return database_->read([owner = ownerId_](Reader& reader) { return copies(reader, owner); });
}

WatchQuery PodcastFilesRepository::watchCopies(std::function<void()> changed, WatchFailed failed) const {
  // The first row of each table is enough to hear of its changes.
  auto rows = std::make_shared<WatchQuery>(database_->watch(
      [](Reader& reader) {
        // The sum only makes the query touch each table; its value means nothing and is ignored by
        // the callback.
        qint64 seen = 0;
        for (const char* table : {"recordings", "orvos", "podcast_sync_intent", "local_podcast_files",
                                  "podcast_attachments", "podcast_extra_assets"})
          seen += reader.text(QStringLiteral("SELECT id FROM %1 LIMIT 1").arg(table)).size();
        return seen;
      },
      [changed](qint64) { changed(); }, {.failed = failed}));
  // Usage events pass through the same queue: only what concerns recordings is news.
  auto uploads = std::make_shared<WatchQuery>(database_->watch(
      [](Reader& reader) {
        // The highest id is needed beside the count: when one change is sent and another added,
        // the count stays at 2 but "2 17" becomes "2 18".
        return reader.text(
            "SELECT count(*) || ' ' || ifnull(max(id), 0) FROM ps_crud WHERE json_extract(data, '$.type') IN "
            "('recordings', 'orvos')");
      },
      [changed, before = QString()](const QString& now) mutable {
        // before starts out null and the text is never empty, so the first result also calls
        // changed.
        if (std::exchange(before, now) != now) changed();
      },
      {.failed = failed}));
  // The caller gets a single handle, so cancelling it has to stop both watches. The lambda shares
  // ownership of them and keeps them alive as long as it exists.
  return WatchQuery([rows, uploads] {
    rows->cancel();
    uploads->cancel();
  });
}

Task<QSet<QString>> PodcastFilesRepository::pendingRecordingChanges() const {
  return database_->read(
      [owner = ownerId_](Reader& reader) { return recordingsWithPendingChanges(reader, owner); });
}

Task<bool> PodcastFilesRepository::hasPendingChanges() const {
  co_return co_await database_->countWaitingWrites(kUsageTables) > 0;
}
