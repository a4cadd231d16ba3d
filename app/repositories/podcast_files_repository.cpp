/*
 * Keeps the books on the files of one owner's recordings: which are needed, which are on this
 * computer, and how their transfers stand. `podcast_sync_intent` says what is wanted of a
 * recording, `local_podcast_files` what is here, and `podcast_attachments` holds the transfer
 * queue. Steps that belong together share one transaction, which is why the helpers take a
 * `Reader` or `Transaction` and don't open their own. A recording marked for deletion refuses new
 * intents until `finishDeleting` removes its rows.
 */
#include "app/repositories/podcast_files_repository.h"

#include <algorithm>

#include "app/models/record_stamps.h"
#include "app/models/recording_status.h"
#include "app/models/schema.h"
#include "app/repositories/recording_list_columns.h"
#include "app/repositories/required_files.h"

namespace {

// A third value of `remote_safe`, beside 0 and 1, for files whose upload nobody has confirmed.
// Queries that ask for 1 treat it like 0, so such a file isn't taken for uploaded.
constexpr int kUnverified = -1;
// In milliseconds, so five minutes: how long a file has to stay missing before `noteMissingRemote`
// latches the failure.
constexpr qint64 kGoneAfter = 300'000;
constexpr qint64 kRetryDelay = 30'000;
// Must stay the longest of the retry delays, because `releaseDueDownloadRetries` drops whatever
// lies further ahead than this.
constexpr qint64 kRetryDelayWhenGone = 120'000;

// `condition` is put into the SQL between the table and WHERE, so it has to be a join or empty,
// and can have no placeholder of its own: the owner is the one value bound. Rows that don't make
// an asset are left out.
void putExtraAssets(Reader& reader, const QString& ownerId, const QString& condition, AssetList& list) {
  reader.each(
      "SELECT a.id AS id, a.recording_id AS recording_id, a.kind AS kind, a.extension AS extension FROM "
      "podcast_extra_assets a " +
          condition + " WHERE a.owner_id = ?",
      {ownerId}, [&](const Row& row) {
        if (auto asset = assetFromInventory(row, ownerId)) list.put(std::move(*asset));
      });
}

// The required files and the extra ones in one list. `allReferences` widens just the first of the
// two.
QList<PodcastAsset> neededAssets(Reader& reader, const QString& ownerId,
                                 const PodcastAssetFilter& filter = {}) {
  AssetList list;
  putRequiredFiles(reader, ownerId,
                   filter.allReferences ? RequiredFiles::AllReferences : RequiredFiles::Needed, list,
                   filter.recordingId);
  putExtraAssets(reader, ownerId, {}, list);
  QList<PodcastAsset> assets = list.assets();
  // The extra assets were read for all recordings, so they are narrowed down here. An asset
  // without a recording goes as well.
  if (filter.recordingId)
    assets.removeIf([&](const PodcastAsset& asset) { return asset.recordingId != filter.recordingId; });
  return assets;
}

// What this computer should have, from three sources: the wanted files, the extra assets of
// enabled recordings, and whatever hasn't been uploaded yet.
QList<PodcastAsset> assetsToHold(Reader& reader, const QString& ownerId) {
  AssetList list;
  putRequiredFiles(reader, ownerId, RequiredFiles::Wanted, list);
  // `IS NOT 1` also lets NULL through, which `<> 1` would not.
  putExtraAssets(reader, ownerId,
                 "JOIN podcast_sync_intent i ON i.id = a.recording_id AND i.owner_id = a.owner_id AND "
                 "i.enabled = 1 AND i.cleanup_pending IS NOT 1",
                 list);
  // What exists only here stays until it is uploaded, also when the recording is no longer wanted.
  reader.each(
      "SELECT f.id AS id, f.recording_id AS recording_id, f.kind AS kind, f.extension AS extension FROM "
      "local_podcast_files f JOIN podcast_attachments a ON a.id = f.id LEFT JOIN podcast_sync_intent i ON "
      "i.id = "
      "f.recording_id AND i.owner_id = f.owner_id WHERE f.owner_id = ?1 AND f.kind <> 'workingCopy' AND "
      "f.remote_safe IS NOT 1 AND i.delete_pending IS NOT 1 AND json_valid(a.meta_data) AND "
      "json_extract(a.meta_data, '$.owner') = ?1",
      {ownerId}, [&](const Row& row) {
        // A file that is already in the list keeps its first entry. The left join lets files
        // through whose recording has no intent, while working copies and recordings that wait for
        // deletion stay out.
        auto asset = assetFromInventory(row, ownerId);
        if (asset && !list.contains(asset->id)) list.put(std::move(*asset));
      });
  return list.assets();
}

// Without a recording, all files of the owner.
QList<LocalPodcastFile> inventory(Reader& reader, const QString& ownerId,
                                  const std::optional<QString>& recording) {
  QList<LocalPodcastFile> files;
  // The last two flags keep the three values of `remote_safe` apart: 1 gives true and false, -1
  // gives false and true, and 0 gives false twice.
  const auto read = [&](const Row& row) {
    if (auto asset = assetFromInventory(row, ownerId))
      files.append({std::move(*asset), row.integer("bytes"), row.integer("remote_safe") == 1,
                    row.integer("remote_safe") == kUnverified, row.optionalText("upload_error")});
  };
  if (recording)
    reader.each("SELECT * FROM local_podcast_files WHERE owner_id = ? AND recording_id = ?",
                {ownerId, *recording}, read);
  else
    reader.each("SELECT * FROM local_podcast_files WHERE owner_id = ?", {ownerId}, read);
  return files;
}

// Finds the recording of a queued change in three ways, in this order: a change of a recording has
// it as its id, a change of an orvo may carry `recording_id`, and otherwise the orvo's row is
// asked. The last is needed for edits that send just the columns they changed.
QSet<QString> recordingsWithPendingChanges(Reader& reader, const QString& ownerId) {
  QSet<QString> ids;
  reader.each(
      "SELECT DISTINCT coalesce(CASE WHEN json_extract(data, '$.type') = 'recordings' THEN "
      "json_extract(data, "
      "'$.id') END, json_extract(data, '$.data.recording_id'), (SELECT recording_id FROM orvos WHERE id = "
      "json_extract(data, '$.id') AND owner_id = ?)) FROM ps_crud WHERE json_extract(data, '$.type') IN "
      "('recordings', 'orvos')",
      {ownerId}, [&](const Row& row) {
        // NULL when an orvo's change doesn't name its recording and its row is gone too, so there
        // is nothing to count it for.
        if (!row.isNull(0)) ids.insert(row.text(0));
      });
  return ids;
}

// The intents make the entries, and the later steps only add to them. A recording without an
// intent is therefore missing from the result, even if it has files here.
QHash<QString, PodcastLocalCopy> copies(Reader& reader, const QString& ownerId) {
  QHash<QString, PodcastLocalCopy> result;
  const QSet<QString> pending = recordingsWithPendingChanges(reader, ownerId);
  reader.each(
      "SELECT id, enabled, cleanup_pending, download_error FROM podcast_sync_intent WHERE owner_id = ?",
      {ownerId}, [&](const Row& row) {
        PodcastLocalCopy copy;
        copy.recordingId = row.text(0);
        copy.enabled = row.integer(1) == 1;
        copy.cleanupPending = row.integer(2) == 1;
        // An error left on a recording that is no longer enabled isn't shown as a failure.
        copy.downloadFailed = copy.enabled && !row.isNull(3);
        copy.uploadPending = pending.contains(copy.recordingId);
        result.insert(copy.recordingId, copy);
      });
  QSet<QString> local;
  reader.each("SELECT id, recording_id, bytes, remote_safe, kind FROM local_podcast_files WHERE owner_id = ?",
              {ownerId}, [&](const Row& row) {
                local.insert(row.text(0));
                const auto copy = result.find(row.text(1));
                if (copy == result.end()) return;
                copy->bytes += row.integer(2);
                // Working copies take up space but aren't uploaded, so they count for the bytes
                // alone. An unverified file counts as still to be uploaded.
                if (row.integer(3) != 1 && row.text(4) != u"workingCopy") copy->uploadPending = true;
              });
  // With three files needed and two of them here, `filesNeeded` becomes 3 and `filesLocal` 2.
  // Local files that nothing needs are in neither number.
  for (const PodcastAsset& asset : neededAssets(reader, ownerId)) {
    const auto copy = result.find(asset.recordingId.value_or(QString()));
    if (copy == result.end()) continue;
    copy->filesNeeded++;
    if (local.contains(asset.id)) copy->filesLocal++;
  }
  return result;
}

/// False when the recording waits for its permanent deletion.
bool setIntent(Transaction& transaction, const QString& owner, const QString& recording, bool enabled,
               bool cleanupPending = false) {
  // Has to come before the write and in the same transaction, since replacing the row would lose
  // its `delete_pending`.
  if (transaction.number(
          "SELECT count(*) FROM podcast_sync_intent WHERE id = ? AND owner_id = ? AND delete_pending = 1",
          {recording, owner}))
    return false;
  // Replaces the whole row, so columns not named here don't carry over: an earlier download error,
  // its time and its retry are gone, and downloading starts afresh.
  transaction.run(
      "INSERT OR REPLACE INTO podcast_sync_intent (id, owner_id, enabled, cleanup_pending) VALUES (?, ?, ?, "
      "?)",
      {recording, owner, enabled, cleanupPending});
  return true;
}

// A table name can't be bound as a value. It is one of these two, so it can be joined into the
// SQL.
QString attachmentTable(bool avatar) { return avatar ? "avatar_attachments" : "podcast_attachments"; }

}  // namespace

// Adds the owner as the last value, so `owner_id = ?` has to be the last placeholder in `sql`. The
// pointer is kept until the read runs: pass a literal.
Task<bool> PodcastFilesRepository::finds(const char* sql, SqlValues values) const {
  return database_->read([sql, values = values << ownerId_](Reader& reader) {
    return reader.first(sql, values, [](const Row&) { return true; }).has_value();
  });
}

// Gives the first column of each row. The owner is bound last, as in `finds`.
Task<QStringList> PodcastFilesRepository::texts(const char* sql, SqlValues values) const {
  return database_->read([sql, values = values << ownerId_](Reader& reader) -> QStringList {
    return reader.all(sql, values, [](const Row& row) { return row.text(0); });
  });
}

// ---- What recordings need

Task<QList<PodcastAsset>> PodcastFilesRepository::getAssets(PodcastAssetFilter filter) const {
  return database_->read(
      [owner = ownerId_, filter](Reader& reader) { return neededAssets(reader, owner, filter); });
}

Task<RecordingFilesOnRecord> PodcastFilesRepository::getFilesOf(QString recordingId) const {
  return database_->read([owner = ownerId_, recordingId](Reader& reader) {
    RecordingFilesOnRecord files{.needed = neededAssets(reader, owner, {.recordingId = recordingId})};
    for (const PodcastAsset& asset : files.needed) {
      // A needed file without a row in the queue gets no entry in `states`, which keeps it apart
      // from one with a known state.
      const auto state = reader.first("SELECT state FROM podcast_attachments WHERE id = ?", {asset.id},
                                      [](const Row& row) { return AttachmentState(row.integer(0)); });
      if (state) files.states.insert(asset.id, *state);
    }
    // Without an intent this runs for no row, and both flags keep their defaults. A recording
    // whose cleanup is pending doesn't count as enabled.
    reader.each(
        "SELECT enabled = 1 AND cleanup_pending IS NOT 1, download_error IS NOT NULL FROM "
        "podcast_sync_intent "
        "WHERE id = ? AND owner_id = ?",
        {recordingId, owner}, [&](const Row& row) {
          files.enabled = row.boolean(0);
          files.downloadFailed = row.boolean(1);
        });
    files.uploadFailed = reader.number(
        "SELECT EXISTS (SELECT 1 FROM local_podcast_files WHERE recording_id = ? AND owner_id = ? AND "
        "upload_error IS NOT NULL)",
        {recordingId, owner});
    return files;
  });
}

Task<QList<PodcastAsset>> PodcastFilesRepository::getExtraAssets() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    AssetList list;
    putExtraAssets(reader, owner, {}, list);
    return list.assets();
  });
}

// Writes the owner of this repository, whatever the assets say. One with a known id replaces its
// earlier row.
Task<> PodcastFilesRepository::addExtraAssets(QList<PodcastAsset> assets) const {
  QList<SqlValues> rows;
  for (const PodcastAsset& asset : assets)
    rows.append({asset.id, ownerId_, asset.recordingId, nameOf(asset.kind), asset.extension});
  return database_->write([rows](Transaction& transaction) {
    transaction.runEach(
        "INSERT OR REPLACE INTO podcast_extra_assets (id, owner_id, recording_id, kind, extension) VALUES "
        "(?, ?, "
        "?, ?, ?)",
        rows);
  });
}

Task<QList<PodcastAsset>> PodcastFilesRepository::getRequired() const {
  return database_->read([owner = ownerId_](Reader& reader) { return assetsToHold(reader, owner); });
}

WatchQuery PodcastFilesRepository::watchRequired(std::function<void(QList<PodcastAsset>)> changed,
                                                 WatchFailed failed) const {
  // While thousands of files come down, each changes what this reads.
  return database_->watch([owner = ownerId_](Reader& reader) { return assetsToHold(reader, owner); },
                          std::move(changed), {.throttle = 300, .failed = std::move(failed)});
}

WatchQuery PodcastFilesRepository::watchAvatars(std::function<void(QList<PodcastAsset>)> changed,
                                                WatchFailed failed) const {
  return database_->watch(
      [owner = ownerId_](Reader& reader) {
        // Contacts in the trash aren't left out, so their pictures are still held when they are
        // restored. The extension is fixed, as the contact stores just the id of the file.
        AssetList list;
        reader.each("SELECT avatar_file_id FROM contacts WHERE owner_id = ? AND avatar_file_id IS NOT NULL",
                    {owner}, [&](const Row& row) {
                      list.put({row.text(0), owner, std::nullopt, PodcastAssetKind::Avatar, "jpg"});
                    });
        return list.assets();
      },
      std::move(changed), {.failed = std::move(failed)});
}

// ---- Wanted or not

Task<bool> PodcastFilesRepository::isEnabled(QString recordingId) const {
  // Unlike the queries with `IS NOT 1`, this needs a `cleanup_pending` of exactly 0. `setIntent`
  // writes that column each time, as do the other inserts of intents here.
  return finds(
      "SELECT 1 FROM podcast_sync_intent WHERE id = ? AND enabled = 1 AND cleanup_pending = 0 AND owner_id = "
      "?",
      {recordingId});
}

// False, with nothing written, when the recording waits for its permanent deletion.
Task<bool> PodcastFilesRepository::setEnabled(QString recordingId, bool enabled, bool cleanupPending) const {
  return database_->write([=, owner = ownerId_](Transaction& transaction) {
    return setIntent(transaction, owner, recordingId, enabled, cleanupPending);
  });
}

// Recordings with an intent are passed over whatever it says, so one that was switched off isn't
// switched on again. `julianday` compares points in time and not texts, which would go wrong if
// the two were written differently. A recording made exactly at `since` is included.
Task<> PodcastFilesRepository::adoptNewArrivals(QDateTime since) const {
  return database_->execute(
      "INSERT OR IGNORE INTO podcast_sync_intent (id, owner_id, enabled, cleanup_pending) SELECT id, "
      "owner_id, 1, "
      "0 FROM recordings WHERE owner_id = ? AND deleted_at IS NULL AND julianday(created_at) >= julianday(?) "
      "AND "
      "id NOT IN (SELECT id FROM podcast_sync_intent)",
      {ownerId_, TimeFormatUtils::toStored(since)});
}

WatchQuery PodcastFilesRepository::watchArrivals(std::function<void()> changed, WatchFailed failed) const {
  return database_->watch(
      [owner = ownerId_](Reader& reader) {
        // Counts recordings that have a `created_at`. One without it couldn't be adopted by
        // `adoptNewArrivals` either, as a comparison with NULL doesn't hold.
        return reader.number("SELECT count(created_at) FROM recordings WHERE owner_id = ?", {owner});
      },
      [changed = std::move(changed)](qint64) { changed(); }, {.failed = std::move(failed)});
}

// ---- The files that are here

Task<> PodcastFilesRepository::recordFile(PodcastAsset asset, qint64 bytes, bool remoteSafe) const {
  // The row has to be found again by the owner of this repository, so what the asset brings along
  // is overwritten.
  asset.ownerId = ownerId_;
  return database_->write(
      [=](Transaction& transaction) { recordFile(transaction, asset, bytes, remoteSafe); });
}

// MAX keeps a confirmed upload: 1 on record and false given stays 1, and without an earlier row
// COALESCE makes it 0. An unverified -1 becomes 0 when recorded again with false. The row is
// replaced as a whole, so `awaiting_reference` and `upload_error` are lost and have to be set
// afterwards if they should hold.
void PodcastFilesRepository::recordFile(Transaction& transaction, const PodcastAsset& asset, qint64 bytes,
                                        bool remoteSafe) {
  transaction.run(
      "INSERT OR REPLACE INTO local_podcast_files (id, owner_id, recording_id, kind, extension, bytes, "
      "remote_safe) VALUES (?1, ?2, ?3, ?4, ?5, ?6, MAX(?7, COALESCE((SELECT remote_safe FROM "
      "local_podcast_files WHERE id = ?1 AND owner_id = ?2), 0)))",
      {asset.id, asset.ownerId, asset.recordingId, nameOf(asset.kind), asset.extension, bytes, remoteSafe});
}

// For a file whose content has changed here. What was uploaded before no longer covers it, but
// `recordFile` would keep its 1, so the second statement has to follow and set it to 0.
void PodcastFilesRepository::recordSavedFile(Transaction& transaction, const PodcastAsset& asset,
                                             qint64 bytes) {
  recordFile(transaction, asset, bytes);
  transaction.run("UPDATE local_podcast_files SET remote_safe = 0 WHERE id = ? AND owner_id = ?",
                  {asset.id, asset.ownerId});
  // Keeps the queue's size in step with the file. Without a row there, nothing happens.
  transaction.run("UPDATE podcast_attachments SET size = ? WHERE id = ?", {bytes, asset.id});
}

// Without a condition on the transfer. The overload below is for when the file may have changed
// during its upload.
Task<> PodcastFilesRepository::markUploaded(QString fileId) const {
  return execute("UPDATE local_podcast_files SET remote_safe = 1 WHERE id = ? AND owner_id = ?", {fileId});
}

// Marks nothing if the queue's row has another timestamp than the transfer had. With 100 when the
// upload began and 120 now, the row was changed in between and the file stays marked as not
// uploaded. If the row is gone, the file is marked.
Task<> PodcastFilesRepository::markUploaded(Attachment transferred) const {
  return database_->execute(
      "UPDATE local_podcast_files SET remote_safe = 1 WHERE id = ?1 AND owner_id = ?2 AND NOT EXISTS (SELECT "
      "1 "
      "FROM podcast_attachments WHERE id = ?1 AND ifnull(timestamp, 0) <> ?3)",
      {transferred.id, ownerId_, transferred.timestamp});
}

// Takes the file off the record. The file itself isn't touched here.
Task<> PodcastFilesRepository::forgetFile(QString fileId) const {
  return execute("DELETE FROM local_podcast_files WHERE id = ? AND owner_id = ?", {fileId});
}

Task<QList<LocalPodcastFile>> PodcastFilesRepository::getInventory(std::optional<QString> recordingId) const {
  return database_->read(
      [owner = ownerId_, recordingId](Reader& reader) { return inventory(reader, owner, recordingId); });
}

// Records a file before its recording refers to it, and enables the recording at once. False when
// the recording waits for its deletion: then nothing is recorded.
Task<bool> PodcastFilesRepository::recordStagedImport(PodcastAsset asset, qint64 bytes) const {
  asset.ownerId = ownerId_;
  return database_->write([=](Transaction& transaction) {
    // An asset without a recording uses its own id for the intent.
    if (!setIntent(transaction, asset.ownerId, asset.recordingId.value_or(asset.id), true)) return false;
    recordFile(transaction, asset, bytes);
    // Has to come after `recordFile`, which replaces the row and would clear the mark again.
    transaction.run("UPDATE local_podcast_files SET awaiting_reference = 1 WHERE id = ? AND owner_id = ?",
                    {asset.id, asset.ownerId});
    return true;
  });
}

// A write, although it returns a list: imports whose recording has got far enough are first marked
// as uploaded, and so drop out of what is returned.
Task<QList<PodcastAsset>> PodcastFilesRepository::unfinishedImports() const {
  return database_->write([owner = ownerId_](Transaction& transaction) {
    // The cast makes the status compare as a number, since as text '10' would come before '9'.
    // `awaiting_reference` stays set, so `stagedImports` still lists these files.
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

// The intent came with the import, so it goes too, unless a recording with this id exists or its
// deletion is pending. In the latter case the row is what remembers the deletion.
Task<> PodcastFilesRepository::forgetImport(PodcastAsset asset) const {
  return database_->write([asset, owner = ownerId_](Transaction& transaction) {
    transaction.run("DELETE FROM local_podcast_files WHERE id = ? AND owner_id = ?", {asset.id, owner});
    transaction.run(
        "DELETE FROM podcast_sync_intent WHERE id = ?1 AND owner_id = ?2 AND delete_pending IS NOT 1 AND NOT "
        "EXISTS (SELECT 1 FROM recordings WHERE id = ?1)",
        {asset.recordingId, owner});
  });
}

// An update that meets no row is no error, so the count tells whether the file is still on record.
// False means that the import has been forgotten meanwhile.
Task<bool> PodcastFilesRepository::recordStagedSize(QString fileId, qint64 bytes) const {
  return database_->write([=, owner = ownerId_](Transaction& transaction) {
    const SqlValues file = {fileId, owner};
    // `file` is copied before the size is added, as the query below needs the two values alone.
    transaction.run("UPDATE local_podcast_files SET bytes = ?3 WHERE id = ?1 AND owner_id = ?2",
                    SqlValues(file) << bytes);
    return transaction.number("SELECT count(*) FROM local_podcast_files WHERE id = ? AND owner_id = ?",
                              file) > 0;
  });
}

// The sizes by filename, not by id. An asset whose name fails `hasSafeName` is left out.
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

// Ends the staging of an import that has been uploaded. The queue's row and the cleared mark are
// written in one transaction, so the file isn't without both in between. An attachment that is
// already queued keeps its state.
Task<> PodcastFilesRepository::adoptStagedImport(PodcastAsset asset, qint64 bytes) const {
  asset.ownerId = ownerId_;
  return database_->write([=](Transaction& transaction) {
    adoptAttachment(transaction, asset, {.synced = true, .local = true, .bytes = bytes});
    transaction.run(
        "UPDATE local_podcast_files SET awaiting_reference = NULL, remote_safe = 1 WHERE id = ? AND owner_id "
        "= ?",
        {asset.id, asset.ownerId});
  });
}

// ---- The state of the copies

Task<QList<Recording>> PodcastFilesRepository::getRecordings() const {
  // There is no condition on `deleted_at`, so recordings that are marked as deleted are in the
  // list too. The newest come first.
  return database_->read([owner = ownerId_](Reader& reader) {
    return reader.all(
        "SELECT " + kRecordingListColumns + " FROM recordings WHERE owner_id = ? ORDER BY created_at DESC",
        {owner}, RecordingReader());
  });
}

Task<QHash<QString, PodcastLocalCopy>> PodcastFilesRepository::getCopies() const {
  return database_->read([owner = ownerId_](Reader& reader) { return copies(reader, owner); });
}

// Two watches behind one handle, as the upload queue needs a filter of its own. Both call the same
// `changed`, so one action may be reported more than once.
WatchQuery PodcastFilesRepository::watchCopies(std::function<void()> changed, WatchFailed failed) const {
  // The first row of each table is enough to hear of its changes.
  auto rows = std::make_shared<WatchQuery>(database_->watch(
      [](Reader& reader) {
        qint64 seen = 0;
        // What is added up has no meaning, and the callback ignores it. The tables just have to be
        // read.
        for (const char* table : {"recordings", "orvos", "podcast_sync_intent", "local_podcast_files",
                                  "podcast_attachments", "podcast_extra_assets"})
          seen += reader.text(QStringLiteral("SELECT id FROM %1 LIMIT 1").arg(table)).size();
        return seen;
      },
      [changed](qint64) { changed(); }, {.failed = failed}));
  // Usage events pass through the same queue: only what concerns recordings is news.
  auto uploads = std::make_shared<WatchQuery>(database_->watch(
      [](Reader& reader) {
        // The count shows that changes have left the queue, and the highest id that new ones have
        // come. From "3 17", one sent may give "2 17", and one more then "3 18".
        return reader.text(
            "SELECT count(*) || ' ' || ifnull(max(id), 0) FROM ps_crud WHERE json_extract(data, '$.type') IN "
            "('recordings', 'orvos')");
      },
      [changed, before = QString()](const QString& now) mutable {
        // `before` starts out empty, which no result of the query is, so the first one is reported
        // as well.
        if (std::exchange(before, now) != now) changed();
      },
      {.failed = failed}));
  // The handle that is returned shares ownership of both watches, and cancelling it has to end
  // both.
  return WatchQuery([rows, uploads] {
    rows->cancel();
    uploads->cancel();
  });
}

Task<QSet<QString>> PodcastFilesRepository::pendingRecordingChanges() const {
  return database_->read(
      [owner = ownerId_](Reader& reader) { return recordingsWithPendingChanges(reader, owner); });
}

// Counts changes to all tables but the two named, so contacts as well, while
// `pendingRecordingChanges` looks at recordings and orvos alone.
Task<bool> PodcastFilesRepository::hasPendingChanges() const {
  return database_->read([](Reader& reader) {
    return reader.number(
               "SELECT EXISTS (SELECT 1 FROM ps_crud WHERE json_extract(data, '$.type') NOT IN "
               "('analytics_events', 'telemetry'))") != 0;
  });
}

// ---- Permanent deletion

Task<> PodcastFilesRepository::markDeleting(QString recordingId) const {
  // The owner is the last column because it is the last value bound. From here on `setIntent`
  // refuses this recording, so nothing can enable it again while its deletion is under way.
  return execute(
      "INSERT OR REPLACE INTO podcast_sync_intent (id, enabled, cleanup_pending, delete_pending, owner_id) "
      "VALUES "
      "(?, 0, 0, 1, ?)",
      {recordingId});
}

Task<bool> PodcastFilesRepository::isDeleting(QString recordingId) const {
  return finds("SELECT 1 FROM podcast_sync_intent WHERE id = ? AND delete_pending = 1 AND owner_id = ?",
               {recordingId});
}

Task<QStringList> PodcastFilesRepository::pendingDeletions() const {
  return texts("SELECT id FROM podcast_sync_intent WHERE delete_pending = 1 AND owner_id = ?");
}

// No values are given, so the owner that `texts` adds fills the one placeholder.
Task<QStringList> PodcastFilesRepository::pendingCleanup() const {
  return texts("SELECT id FROM podcast_sync_intent WHERE cleanup_pending = 1 AND owner_id = ?");
}

// One transaction, so the intent with its `delete_pending` goes only together with the rest. If it
// fails, `pendingDeletions` still names the recording and it can be tried again. Rows of
// `podcast_attachments` aren't removed here but by `discardAttachments`.
Task<> PodcastFilesRepository::finishDeleting(QString recordingId) const {
  return database_->write([recordingId, owner = ownerId_](Transaction& transaction) {
    const SqlValues recording = {recordingId, owner};
    transaction.run("DELETE FROM orvos WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM recordings WHERE id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM local_podcast_files WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM podcast_extra_assets WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM podcast_sync_intent WHERE id = ? AND owner_id = ?", recording);
  });
}

// ---- Rows of the attachment tables

namespace {
// Shared by the query and the deletion, so both mean the same rows. Owner and recording come from
// the JSON in `meta_data`, and their values are bound in that order.
const QString kOfRecording = QStringLiteral(
    " FROM podcast_attachments WHERE json_valid(meta_data) AND json_extract(meta_data, '$.owner') = ? AND "
    "json_extract(meta_data, '$.recording') = ?");
}

Task<QList<Attachment>> PodcastFilesRepository::recordingAttachments(QString recordingId) const {
  return database_->read([recordingId, owner = ownerId_](Reader& reader) {
    return reader.all("SELECT *" + kOfRecording, {owner, recordingId}, Attachment::fromRow);
  });
}

// The queue's rows are found by their metadata, whatever `fileIds` holds. The ids are for the two
// older queues, which are searched by id.
Task<> PodcastFilesRepository::discardAttachments(QString recordingId, QSet<QString> fileIds) const {
  return database_->write([recordingId, fileIds, owner = ownerId_](Transaction& transaction) {
    transaction.run("DELETE" + kOfRecording, {owner, recordingId});
    QList<SqlValues> ids;
    for (const QString& id : fileIds) ids.append({id});
    transaction.runEach("DELETE FROM orvo_attachments_queue WHERE id = ?", ids);
    transaction.runEach("DELETE FROM project_attachments_queue WHERE id = ?", ids);
  });
}

Task<> PodcastFilesRepository::discardUpload(QString fileId) const {
  return database_->write([fileId, owner = ownerId_](Transaction& transaction) {
    transaction.run("DELETE FROM podcast_attachments WHERE id = ?", {fileId});
    transaction.run("DELETE FROM local_podcast_files WHERE id = ? AND owner_id = ?", {fileId, owner});
  });
}

Task<std::optional<Attachment>> PodcastFilesRepository::getAttachment(QString fileId) const {
  return database_->read([fileId, owner = ownerId_](Reader& reader) -> std::optional<Attachment> {
    auto found =
        reader.first("SELECT * FROM podcast_attachments WHERE id = ?", {fileId}, Attachment::fromRow);
    // The query goes by id alone, so the owner is checked afterwards. An attachment of somebody
    // else is reported as not found.
    if (found && PodcastAsset::fromMetadata(fileId, found->metaData).ownerId != owner) found.reset();
    return found;
  });
}

Task<> PodcastFilesRepository::adoptAttachment(PodcastAsset asset, AttachmentAdoption adoption) const {
  return database_->write([=](Transaction& transaction) { adoptAttachment(transaction, asset, adoption); });
}

// An existing row stays entirely as it is, so adopting twice doesn't reset a transfer that is
// under way. `local_uri` is the bare filename, or NULL when the file isn't here.
void PodcastFilesRepository::adoptAttachment(Transaction& transaction, const PodcastAsset& asset,
                                             const AttachmentAdoption& adoption) {
  const QString filename = asset.filename();
  transaction.run(
      "INSERT OR IGNORE INTO " + attachmentTable(adoption.avatar) +
          " (id, filename, local_uri, state, has_synced, size, meta_data) VALUES (?, ?, ?, ?, ?, ?, ?)",
      {asset.id, filename, adoption.local ? SqlValue(filename) : SqlValue(), int(adoption.state),
       adoption.synced, adoption.bytes, asset.metadata()});
}

// For files that should be here but aren't. The condition on the state leaves those alone that are
// queued for an upload or a deletion, which would otherwise be lost.
Task<> PodcastFilesRepository::requeueMissing(QStringList fileIds) const {
  QList<SqlValues> rows;
  for (const QString& id : fileIds)
    rows.append({int(AttachmentState::QueuedForDownload), id, int(AttachmentState::Synced)});
  return database_->write([rows](Transaction& transaction) {
    transaction.runEach(
        "UPDATE podcast_attachments SET state = ?, local_uri = NULL, has_synced = 0 WHERE id = ? AND state = "
        "?",
        rows);
  });
}

// All that is queued in the table, without a condition on the owner.
Task<QList<Attachment>> PodcastFilesRepository::pendingUploads(bool avatar) const {
  return database_->read([table = attachmentTable(avatar)](Reader& reader) {
    return reader.all("SELECT * FROM " + table + " WHERE state = ?", {int(AttachmentState::QueuedForUpload)},
                      Attachment::fromRow);
  });
}

Task<bool> PodcastFilesRepository::hasPendingAvatarUploads() const {
  return database_->read([](Reader& reader) {
    return reader.number("SELECT EXISTS (SELECT 1 FROM avatar_attachments WHERE state = ?)",
                         {int(AttachmentState::QueuedForUpload)}) != 0;
  });
}

// ---- Files of earlier versions

Task<bool> PodcastFilesRepository::hasUnmigratedUploads() const {
  // Looks at the two queues of recordings. Avatars have their own, which `legacyAvatars` reads.
  return database_->read([](Reader& reader) {
    return reader.number(
               "SELECT EXISTS (SELECT 1 FROM orvo_attachments_queue WHERE state = ?1 UNION ALL SELECT 1 FROM "
               "project_attachments_queue WHERE state = ?1)",
               {int(LegacyAttachmentState::WaitingForUpload)}) != 0;
  });
}

// The id may be in either queue, and deleting from the other does nothing.
Task<> PodcastFilesRepository::forgetLegacyAttachment(QString fileId, bool avatar) const {
  return database_->write([fileId, avatar](Transaction& transaction) {
    const QStringList tables = avatar ? QStringList{"contact_avatar_attachments_queue"}
                                      : QStringList{"orvo_attachments_queue", "project_attachments_queue"};
    for (const QString& table : tables) transaction.run("DELETE FROM " + table + " WHERE id = ?", {fileId});
  });
}

Task<QList<Attachment>> PodcastFilesRepository::legacyAvatars() const {
  return database_->read([](Reader& reader) {
    return reader.all("SELECT * FROM contact_avatar_attachments_queue", {}, Attachment::fromRow);
  });
}

// The one placeholder is for the id, and the owner fills it: `migrateAttachments` stores its row
// under the owner's id.
Task<bool> PodcastFilesRepository::migrationComplete() const {
  return finds("SELECT 1 FROM local_sync_migration WHERE complete = 1 AND id = ?");
}

// Moves the two older queues into today's tables. `sizes` goes by filename and also tells which
// files are here. It is all one transaction, so the older rows disappear only if the new ones and
// the completion mark are written.
Task<> PodcastFilesRepository::migrateAttachments(QList<PodcastAsset> assets,
                                                  QHash<QString, qint64> sizes) const {
  return database_->write([assets, sizes, owner = ownerId_](Transaction& transaction) {
    QHash<QString, int> before;
    // The orvos' queue is read last, so its state counts for an id that is in both.
    for (const char* table : {"project_attachments_queue", "orvo_attachments_queue"})
      transaction.each(QStringLiteral("SELECT id, state FROM %1").arg(table), {},
                       [&](const Row& row) { before[row.text(0)] = int(row.integer(1)); });
    QList<SqlValues> ids;
    for (const PodcastAsset& asset : assets) {
      const QString filename = asset.filename();
      const bool isHere = sizes.contains(filename);
      // -1 stands for an id that is in neither queue.
      const int state = before.value(asset.id, -1);
      const bool waitsForUpload = state == int(LegacyAttachmentState::WaitingForUpload);
      const bool waitsForDelete = state == int(LegacyAttachmentState::WaitingForDelete);
      const bool wasWanted = state == 0 || state == 1;
      // A file that is here or was wanted enables its recording. If that recording waits for its
      // deletion, `setIntent` changes nothing.
      if ((isHere || wasWanted) && asset.recordingId) setIntent(transaction, owner, *asset.recordingId, true);
      if (isHere) {
        recordFile(transaction, asset, sizes[filename]);
        // A file that waits for its upload is known not to be uploaded and keeps the 0 from
        // `recordFile`. For the others that isn't certain, so they become unverified, unless they
        // are already confirmed.
        if (!waitsForUpload)
          transaction.run(
              "UPDATE local_podcast_files SET remote_safe = ? WHERE id = ? AND owner_id = ? AND remote_safe "
              "IS "
              "NOT 1",
              {kUnverified, asset.id, owner});
      }
      // A file that is here and in neither queue becomes synced and local, with its size. One that
      // waits for upload but isn't in `sizes` is queued as local without a size. One that is
      // neither here nor waiting gets no row.
      if (isHere || waitsForUpload || waitsForDelete)
        adoptAttachment(transaction, asset,
                        {.state = waitsForUpload   ? AttachmentState::QueuedForUpload
                                  : waitsForDelete ? AttachmentState::QueuedForDeletion
                                                   : AttachmentState::Synced,
                         .synced = !waitsForUpload && !waitsForDelete,
                         .local = isHere || waitsForUpload,
                         .bytes = isHere ? std::optional(sizes[filename]) : std::nullopt});
      // Also for assets that got no new row. Older rows whose id isn't among `assets` remain.
      ids.append({asset.id});
    }
    transaction.runEach("DELETE FROM orvo_attachments_queue WHERE id = ?", ids);
    transaction.runEach("DELETE FROM project_attachments_queue WHERE id = ?", ids);
    transaction.run("INSERT OR REPLACE INTO local_sync_migration(id, owner_id, complete) VALUES (?1, ?1, 1)",
                    {owner});
  });
}

// ---- Failed transfers

Task<> PodcastFilesRepository::latchDownloadFailure(QString recordingId) const {
  // COALESCE keeps the reason that came first, so a 'missing_remote' isn't overwritten.
  return execute(
      "UPDATE podcast_sync_intent SET download_error = COALESCE(download_error, 'unreachable') WHERE id = ? "
      "AND "
      "enabled = 1 AND owner_id = ?",
      {recordingId});
}

// Notes that a file wasn't found and returns whether that now counts as a failure. First missing
// at 0 s, it is tried again at 30 s. If it is still missing at 300 s, the failure is latched and
// the next try is due at 420 s.
Task<bool> PodcastFilesRepository::noteMissingRemote(QString recordingId, QDateTime time) const {
  return database_->write([recordingId, owner = ownerId_,
                           now = time.toMSecsSinceEpoch()](Transaction& transaction) {
    struct Failure {
      bool isLatched;
      std::optional<qint64> missingSince;
    };
    const auto before = transaction.first(
        "SELECT download_error, download_missing_since FROM podcast_sync_intent WHERE id = ? AND owner_id = "
        "? AND "
        "enabled = 1",
        {recordingId, owner}, [](const Row& row) { return Failure{!row.isNull(0), row.optionalInteger(1)}; });
    // No intent, or one that isn't enabled: nothing is written, and there is no failure to show.
    if (!before) return false;
    // The first miss sets the time, and later ones keep it, so the five minutes aren't started
    // again by each try.
    const qint64 missingSince = before->missingSince.value_or(now);
    const bool isLatched = before->isLatched || now - missingSince >= kGoneAfter;
    // An earlier error keeps its text. Until the failure is latched NULL is given, so the column
    // stays empty.
    transaction.run(
        "UPDATE podcast_sync_intent SET download_missing_since = ?, download_error = "
        "COALESCE(download_error, ?), "
        "download_retry_at = ? WHERE id = ? AND owner_id = ?",
        {missingSince, isLatched ? SqlValue("missing_remote") : SqlValue(),
         now + (isLatched ? kRetryDelayWhenGone : kRetryDelay), recordingId, owner});
    return isLatched;
  });
}

// A recording without an intent and one without an error give the same empty result.
Task<std::optional<QString>> PodcastFilesRepository::downloadError(QString recordingId) const {
  return database_->read([recordingId, owner = ownerId_](Reader& reader) {
    return reader
        .first("SELECT download_error FROM podcast_sync_intent WHERE id = ? AND owner_id = ?",
               {recordingId, owner}, [](const Row& row) { return row.optionalText(0); })
        .value_or(std::nullopt);
  });
}

Task<bool> PodcastFilesRepository::hasDownloadFailure(QString recordingId) const {
  return finds(
      "SELECT 1 FROM podcast_sync_intent WHERE id = ? AND download_error IS NOT NULL AND owner_id = ?",
      {recordingId});
}

// Clears the time of the first miss too, otherwise the next miss could be latched at once.
Task<> PodcastFilesRepository::clearDownloadErrors(QString recordingId) const {
  return execute(
      "UPDATE podcast_sync_intent SET download_error = NULL, download_missing_since = NULL, "
      "download_retry_at = "
      "NULL WHERE id = ? AND owner_id = ?",
      {recordingId});
}

// Recordings whose next try still lies ahead. One that is due exactly now is no longer held.
Task<QSet<QString>> PodcastFilesRepository::heldDownloads(QDateTime now) const {
  const QStringList ids = co_await texts(
      "SELECT id FROM podcast_sync_intent WHERE enabled = 1 AND download_retry_at > ? AND owner_id = ?",
      {now.toMSecsSinceEpoch()});
  co_return QSet<QString>(ids.begin(), ids.end());
}

Task<std::optional<QDateTime>> PodcastFilesRepository::nextDownloadRetry() const {
  return database_->read([owner = ownerId_](Reader& reader) -> std::optional<QDateTime> {
    const qint64 due = reader.number(
        "SELECT MIN(download_retry_at) FROM podcast_sync_intent WHERE owner_id = ? AND enabled = 1", {owner});
    // 0 means that no retry is set. The time may also lie in the past, until
    // `releaseDueDownloadRetries` clears it.
    return due ? std::optional(QDateTime::fromMSecsSinceEpoch(due)) : std::nullopt;
  });
}

// Clears what is due and also what lies further ahead than the longest delay, as happens when the
// clock is set back. With a now of 1,000,000, retries from 1,000,001 to 1,120,000 stay and those
// outside are released.
Task<> PodcastFilesRepository::releaseDueDownloadRetries(QDateTime now) const {
  return execute(
      "UPDATE podcast_sync_intent SET download_retry_at = NULL WHERE download_retry_at NOT BETWEEN ? AND ? "
      "AND owner_id = ?",
      {now.toMSecsSinceEpoch() + 1, now.toMSecsSinceEpoch() + kRetryDelayWhenGone});
}

Task<> PodcastFilesRepository::setUploadError(QString fileId, QString error) const {
  // The error comes first, as values follow the placeholders, and the owner fills the last.
  return execute("UPDATE local_podcast_files SET upload_error = ? WHERE id = ? AND owner_id = ?",
                 {error, fileId});
}

// Empty both for a file that isn't on record and for one without an error.
Task<std::optional<QString>> PodcastFilesRepository::uploadError(QString fileId) const {
  return database_->read([fileId, owner = ownerId_](Reader& reader) {
    return reader
        .first("SELECT upload_error FROM local_podcast_files WHERE id = ? AND owner_id = ?", {fileId, owner},
               [](const Row& row) { return row.optionalText(0); })
        .value_or(std::nullopt);
  });
}

// For all files of the recording at once, while `setUploadError` marks a single one.
Task<> PodcastFilesRepository::clearUploadErrors(QString recordingId) const {
  return execute("UPDATE local_podcast_files SET upload_error = NULL WHERE recording_id = ? AND owner_id = ?",
                 {recordingId});
}

Task<bool> PodcastFilesRepository::hasUploadFailure(QString recordingId) const {
  return finds(
      "SELECT 1 FROM local_podcast_files WHERE recording_id = ? AND upload_error IS NOT NULL AND "
      "owner_id = ?",
      {recordingId});
}
