/*
 * Answers which files the owner's recordings need, which of them this computer must hold, and
 * whether a recording is wanted here. The free functions do the reading and writing within a
 * transaction that the caller has opened, so that a one-time query and its watch share the same
 * code and several steps see one state of the database. The sync intent row links the parts:
 * setting it decides which files are held, and a pending deletion in it blocks any new setting.
 */
#include "app/repositories/files/podcast_files_repository.h"

#include "app/models/record_stamps.h"
#include "app/repositories/files/podcast_files_rows.h"
#include "app/repositories/files/required_files.h"

namespace {

// The condition is SQL put between the table and WHERE, so it can only be a join, and it names the
// table as `a`. Empty, it lets through the extra files of all the owner's recordings. Rows that
// give no usable asset are skipped.
void putExtraAssets(Reader& reader, const QString& ownerId, const QString& condition, AssetList& list) {
  reader.each(
      "SELECT a.id AS id, a.recording_id AS recording_id, a.kind AS kind, a.extension AS extension FROM "
      "podcast_extra_assets a " +
          condition + " WHERE a.owner_id = ?",
      {ownerId}, [&](const Row& row) {
        if (auto asset = assetFromInventory(row, ownerId)) list.put(std::move(*asset));
      });
}

QList<PodcastAsset> assetsToHold(Reader& reader, const QString& ownerId) {
  AssetList list;
  putRequiredFiles(reader, ownerId, RequiredFiles::Wanted, list);
  // IS NOT 1 also accepts NULL, where <> 1 would drop the row.
  putExtraAssets(reader, ownerId,
                 "JOIN podcast_sync_intent i ON i.id = a.recording_id AND i.owner_id = a.owner_id AND "
                 "i.enabled = 1 AND i.cleanup_pending IS NOT 1",
                 list);
  // What exists only here stays until it is uploaded, also when the recording is no longer wanted. The
  // removal of a local copy takes the files itself, once it knows that nobody edits them.
  reader.each(
      "SELECT f.id AS id, f.recording_id AS recording_id, f.kind AS kind, f.extension AS extension FROM "
      "local_podcast_files f JOIN podcast_attachments a ON a.id = f.id LEFT JOIN podcast_sync_intent i ON "
      "i.id = f.recording_id AND i.owner_id = f.owner_id WHERE f.owner_id = ?1 AND f.kind <> 'workingCopy' "
      "AND (f.remote_safe IS NOT 1 OR f.recording_id IN (SELECT id FROM podcast_sync_intent WHERE "
      "owner_id = ?1 AND cleanup_pending = 1)) AND i.delete_pending IS NOT 1 AND json_valid(a.meta_data) AND "
      "json_extract(a.meta_data, '$.owner') = ?1",
      {ownerId}, [&](const Row& row) {
        // A file already listed keeps its earlier entry. This step adds, for example, a file with
        // remote_safe 0 whose recording has been switched off, and with cleanup_pending 1 even the
        // files that are safe in the cloud. A pending deletion keeps both out.
        auto asset = assetFromInventory(row, ownerId);
        if (asset && !list.contains(asset->id)) list.put(std::move(*asset));
      });
  return list.assets();
}

QList<PodcastAsset> avatarsOf(Reader& reader, const QString& ownerId) {
  AssetList list;
  reader.each("SELECT avatar_file_id FROM contacts WHERE owner_id = ? AND avatar_file_id IS NOT NULL",
              {ownerId}, [&](const Row& row) {
                // A picture belongs to a contact, so it has no recording.
                list.put({row.text(0), ownerId, std::nullopt, PodcastAssetKind::Avatar, "jpg"});
              });
  return list.assets();
}

}  // namespace

// Unlike `assetsToHold`, this takes extra files whether or not their recording is wanted here.
QList<PodcastAsset> neededAssets(Reader& reader, const QString& ownerId, const PodcastAssetFilter& filter) {
  AssetList list;
  putRequiredFiles(reader, ownerId,
                   filter.allReferences ? RequiredFiles::AllReferences : RequiredFiles::Needed, list,
                   filter.recordingId);
  putExtraAssets(reader, ownerId, {}, list);
  QList<PodcastAsset> assets = list.assets();
  // The extra files were read for all recordings, so they are narrowed down only here. Assets
  // without a recording go too, since an empty optional equals no id.
  if (filter.recordingId)
    assets.removeIf([&](const PodcastAsset& asset) { return asset.recordingId != filter.recordingId; });
  return assets;
}

// Must be the way to set an intent from outside: the check and the write share the caller's
// transaction, so no deletion mark can slip in between.
bool setIntent(Transaction& transaction, const QString& owner, const QString& recording, bool enabled,
               bool cleanupPending) {
  if (transaction.number(
          "SELECT count(*) FROM podcast_sync_intent WHERE id = ? AND owner_id = ? AND delete_pending = 1",
          {recording, owner}))
    return false;
  // REPLACE drops the old row whole, and columns not named here return to their defaults. That
  // forgets a failed download, but it would also wipe a deletion mark, hence the check before it.
  transaction.run(
      "INSERT OR REPLACE INTO podcast_sync_intent (id, owner_id, enabled, cleanup_pending) VALUES (?, ?, ?, "
      "?)",
      {recording, owner, enabled, cleanupPending});
  return true;
}

// Takes the deletion mark from recordings that were marked in the trash and have left it since.
// The whole intent row goes, so afterwards such a recording counts as having none. Marks without
// from_trash stay.
void spareRecovered(Transaction& transaction, const QString& owner) {
  transaction.run(
      "DELETE FROM podcast_sync_intent WHERE owner_id = ? AND delete_pending = 1 AND from_trash = 1 AND id "
      "IN (SELECT id FROM recordings WHERE deleted_at IS NULL)",
      {owner});
}

// The owner is appended to the values, so the last placeholder must be the owner's: `isEnabled`
// passes one id and binds two values. Only the pointer to the statement is kept until the read
// runs, so it should be a string literal.
Task<bool> PodcastFilesRepository::finds(const char* sql, SqlValues values) const {
  return database_->read([sql, values = values << ownerId_](Reader& reader) {
    return reader.first(sql, values, [](const Row&) { return true; }).has_value();
  });
}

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

// Everything is read in one go, so that the files, their states and the errors belong to the same
// moment.
Task<RecordingFilesOnRecord> PodcastFilesRepository::getFilesOf(QString recordingId) const {
  return database_->read([owner = ownerId_, recordingId](Reader& reader) {
    RecordingFilesOnRecord files{.needed = neededAssets(reader, owner, {.recordingId = recordingId})};
    for (const PodcastAsset& asset : files.needed) {
      const auto state = reader.first("SELECT state FROM podcast_attachments WHERE id = ?", {asset.id},
                                      [](const Row& row) { return AttachmentState(row.integer(0)); });
      // A file that the queue doesn't know gets no entry, which differs from any state it could
      // have.
      if (state) files.states.insert(asset.id, *state);
    }
    reader.each(
        "SELECT enabled = 1 AND cleanup_pending IS NOT 1, download_error IS NOT NULL FROM "
        "podcast_sync_intent WHERE id = ? AND owner_id = ?",
        {recordingId, owner}, [&](const Row& row) {
          // Without an intent row this never runs, and both stay false: not wanted, nothing
          // failed.
          files.enabled = row.boolean(0);
          files.downloadFailed = row.boolean(1);
        });
    // One file with an upload error is enough to mark the recording.
    files.uploadFailed = reader.number(
        "SELECT EXISTS (SELECT 1 FROM local_podcast_files WHERE recording_id = ? AND owner_id = ? AND "
        "upload_error IS NOT NULL)",
        {recordingId, owner});
    return files;
  });
}

Task<> PodcastFilesRepository::addExtraAssets(QList<PodcastAsset> assets) const {
  QList<SqlValues> rows;
  // The rows get this repository's owner, whatever owner the asset names. An id that is there
  // already is overwritten.
  for (const PodcastAsset& asset : assets)
    rows.append({asset.id, ownerId_, asset.recordingId, nameOf(asset.kind), asset.extension});
  return database_->write([rows](Transaction& transaction) {
    transaction.runEach(
        "INSERT OR REPLACE INTO podcast_extra_assets (id, owner_id, recording_id, kind, extension) VALUES "
        "(?, ?, ?, ?, ?)",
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

Task<QList<PodcastAsset>> PodcastFilesRepository::getAvatars() const {
  return database_->read([owner = ownerId_](Reader& reader) { return avatarsOf(reader, owner); });
}

WatchQuery PodcastFilesRepository::watchAvatars(std::function<void(QList<PodcastAsset>)> changed,
                                                WatchFailed failed) const {
  return database_->watch([owner = ownerId_](Reader& reader) { return avatarsOf(reader, owner); },
                          std::move(changed), {.failed = std::move(failed)});
}

// ---- Wanted or not

Task<bool> PodcastFilesRepository::isEnabled(QString recordingId) const {
  // A recording whose local copy is being cleaned up counts as not wanted, even if enabled is
  // still 1.
  return finds(
      "SELECT 1 FROM podcast_sync_intent WHERE id = ? AND enabled = 1 AND cleanup_pending = 0 AND owner_id = "
      "?",
      {recordingId});
}

Task<bool> PodcastFilesRepository::setEnabled(QString recordingId, bool enabled, bool cleanupPending) const {
  return database_->write([=, owner = ownerId_](Transaction& transaction) {
    return setIntent(transaction, owner, recordingId, enabled, cleanupPending);
  });
}

Task<> PodcastFilesRepository::adoptNewArrivals(QDateTime since) const {
  return database_->write([since, owner = ownerId_](Transaction& transaction) {
    // Has to come first: the insert skips recordings that have an intent, and a leftover deletion
    // mark is one. A recording that was switched off keeps its row and so isn't switched on again.
    spareRecovered(transaction, owner);
    // julianday turns both times into numbers, so they compare as moments even if their texts are
    // written differently. A time that it can't read gives NULL, and the recording is left out.
    transaction.run(
        "INSERT OR IGNORE INTO podcast_sync_intent (id, owner_id, enabled, cleanup_pending) SELECT id, "
        "owner_id, 1, 0 FROM recordings WHERE owner_id = ? AND deleted_at IS NULL AND julianday(created_at) "
        ">= julianday(?) AND id NOT IN (SELECT id FROM podcast_sync_intent)",
        {owner, TimeFormatUtils::toStored(since)});
  });
}

WatchQuery PodcastFilesRepository::watchArrivals(std::function<void()> changed, WatchFailed failed) const {
  return database_->watch(
      [owner = ownerId_](Reader& reader) {
        // The number itself is thrown away. The query is there to tie the watch to the recordings
        // table.
        return reader.number("SELECT count(created_at) FROM recordings WHERE owner_id = ?", {owner});
      },
      [changed = std::move(changed)](qint64) { changed(); }, {.failed = std::move(failed)});
}

WatchQuery PodcastFilesRepository::watchDeletions(
    std::function<void(QStringList recordingIds)> deleted) const {
  // Recordings in the trash still have their row, so moving one there is no deletion here. The ids
  // are not limited to the owner.
  const auto ids = [](Reader& reader) {
    const QStringList all =
        reader.all("SELECT id FROM recordings", {}, [](const Row& row) { return row.text(0); });
    return QSet<QString>(all.begin(), all.end());
  };
  return database_->watch(
      ids, [deleted = std::move(deleted), before = QSet<QString>()](const QSet<QString>& now) mutable {
        // `before` takes the new ids and hands out the old ones, from which the new are
        // subtracted. From {a, b, c} to {a, c, d}, only b is gone. The first answer meets an empty
        // set, so it reports nothing and merely sets the starting point.
        const QSet<QString> gone = std::exchange(before, now) - now;
        if (!gone.isEmpty()) deleted(gone.values());
      });
}
