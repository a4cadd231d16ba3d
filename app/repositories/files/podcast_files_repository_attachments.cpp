// Permanent deletion, the rows of the attachment tables, and the files of earlier versions.
#include "app/models/schema.h"
#include "app/repositories/files/podcast_files_repository.h"
#include "app/repositories/files/podcast_files_rows.h"

namespace {

// Removes recordings for good and keeps the rows that queue their files for transfer. Permanent
// deletion takes two steps: markDeleting leaves a mark in podcast_sync_intent, pendingDeletions
// lists the marks, and finishDeleting removes the rows only while the mark still stands. The
// attachment methods read, add, requeue and drop rows of podcast_attachments and
// avatar_attachments. migrateAttachments carries the rows of the older queue tables over to these
// and records per owner that this is done, which migrationComplete then reports.
const QString kOfRecording = QStringLiteral(
    " FROM podcast_attachments WHERE json_valid(meta_data) AND json_extract(meta_data, '$.owner') = ? AND "
    "json_extract(meta_data, '$.recording') = ?");

// The parameters come as owner, then recording, but the query binds the recording first. Both are
// strings, so a swap would compile and find no mark.
bool isMarked(Reader& reader, const QString& owner, const QString& recording) {
  return reader.number(
      "SELECT count(*) FROM podcast_sync_intent WHERE id = ? AND owner_id = ? AND delete_pending = 1",
      {recording, owner});
}

QString attachmentTable(bool avatar) { return avatar ? "avatar_attachments" : "podcast_attachments"; }

}  // namespace

// ---- Permanent deletion

Task<> PodcastFilesRepository::markDeleting(QString recordingId) const {
  // The replaced row loses its earlier values, so a stored download error or retry time goes too.
  // from_trash is worked out before the old row disappears: a recording marked while it was in the
  // trash keeps 1 when it is marked again, even if its row in recordings is gone by then. The
  // owner isn't in the list of values; execute binds it last, as ?2.
  return execute(
      "INSERT OR REPLACE INTO podcast_sync_intent (id, enabled, cleanup_pending, delete_pending, from_trash, "
      "owner_id) VALUES (?1, 0, 0, 1, EXISTS (SELECT 1 FROM recordings WHERE id = ?1 AND deleted_at IS NOT "
      "NULL UNION SELECT 1 FROM podcast_sync_intent WHERE id = ?1 AND from_trash = 1), ?2)",
      {recordingId});
}

Task<bool> PodcastFilesRepository::isDeleting(QString recordingId) const {
  return database_->write([recordingId, owner = ownerId_](Transaction& transaction) {
    // spareRecovered takes a Transaction, so even this question needs a write. It runs before the
    // mark is read, so that the answer takes account of what it did.
    spareRecovered(transaction, owner);
    return isMarked(transaction, owner, recordingId);
  });
}

Task<QStringList> PodcastFilesRepository::pendingDeletions() const {
  // Another computer may have recovered what was in the trash: first the back end has to be heard.
  const bool isHeard = database_->status().state().connected;
  return database_->write([isHeard, owner = ownerId_](Transaction& transaction) -> QStringList {
    spareRecovered(transaction, owner);
    // While not connected, the second value is false and only marks without from_trash = 1 are
    // listed; once connected, all marks of the owner are. IS NOT also lets a NULL in from_trash
    // through, where <> would drop the row.
    return transaction.all(
        "SELECT id FROM podcast_sync_intent WHERE owner_id = ? AND delete_pending = 1 AND (? OR from_trash "
        "IS NOT 1)",
        {owner, isHeard}, [](const Row& row) { return row.text(0); });
  });
}

Task<QStringList> PodcastFilesRepository::pendingCleanup() const {
  return texts("SELECT id FROM podcast_sync_intent WHERE cleanup_pending = 1 AND owner_id = ?");
}

Task<> PodcastFilesRepository::finishDeleting(QString recordingId) const {
  return database_->write([recordingId, owner = ownerId_](Transaction& transaction) {
    const SqlValues recording = {recordingId, owner};
    spareRecovered(transaction, owner);
    // The mark is checked in the same transaction that deletes, so a deletion called off since
    // pendingDeletions was read removes nothing. The mark itself goes together with the rows it
    // stands for. Rows of podcast_attachments aren't touched here; discardAttachments removes
    // those.
    if (!isMarked(transaction, owner, recordingId)) return;
    transaction.run("DELETE FROM orvos WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM recording_contacts WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM recordings WHERE id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM local_podcast_files WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM podcast_extra_assets WHERE recording_id = ? AND owner_id = ?", recording);
    transaction.run("DELETE FROM podcast_sync_intent WHERE id = ? AND owner_id = ?", recording);
  });
}

// ---- Rows of the attachment tables

Task<QList<Attachment>> PodcastFilesRepository::recordingAttachments(QString recordingId) const {
  return database_->read([recordingId, owner = ownerId_](Reader& reader) {
    // kOfRecording begins at FROM so that reading and discarding select the same rows. It binds
    // the owner before the recording. Rows whose meta_data isn't valid JSON match neither way.
    return reader.all("SELECT *" + kOfRecording, {owner, recordingId}, Attachment::fromRow);
  });
}

Task<> PodcastFilesRepository::discardAttachments(QString recordingId, QSet<QString> fileIds) const {
  return database_->write([recordingId, fileIds, owner = ownerId_](Transaction& transaction) {
    transaction.run("DELETE" + kOfRecording, {owner, recordingId});
    // The old queues are cleared by file id, from the ids the caller hands over, and not by the
    // recording. With an empty set only podcast_attachments is cleared.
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
    // The owner of an attachment is kept only in its metadata, so it is compared after reading.
    // For the caller, a row of another owner looks the same as no row.
    if (found && PodcastAsset::fromMetadata(fileId, found->metaData).ownerId != owner) found.reset();
    return found;
  });
}

Task<> PodcastFilesRepository::adoptAttachment(PodcastAsset asset, AttachmentAdoption adoption) const {
  return database_->write([=](Transaction& transaction) { adoptAttachment(transaction, asset, adoption); });
}

void PodcastFilesRepository::adoptAttachment(Transaction& transaction, const PodcastAsset& asset,
                                             const AttachmentAdoption& adoption) {
  const QString filename = asset.filename();
  // A row that already exists under this id wins: its state, size and metadata stay as they are,
  // so adopting twice can't reset a transfer that is under way. local_uri gets the bare filename
  // when the file is here, else NULL.
  transaction.run(
      "INSERT OR IGNORE INTO " + attachmentTable(adoption.avatar) +
          " (id, filename, local_uri, state, has_synced, size, meta_data) VALUES (?, ?, ?, ?, ?, ?, ?)",
      {asset.id, filename, adoption.local ? SqlValue(filename) : SqlValue(), int(adoption.state),
       adoption.synced, adoption.bytes, asset.metadata()});
}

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

Task<QList<Attachment>> PodcastFilesRepository::pendingUploads(bool avatar) const {
  return database_->read([table = attachmentTable(avatar)](Reader& reader) {
    return reader.all("SELECT * FROM " + table + " WHERE state = ?", {int(AttachmentState::QueuedForUpload)},
                      Attachment::fromRow);
  });
}

Task<bool> PodcastFilesRepository::hasPendingAvatarUploads() const {
  return database_->read([](Reader& reader) {
    // An upload whose error was noted by setUploadError doesn't count as pending. nullif turns an
    // empty meta_data into NULL, because json_extract fails on an empty string.
    return reader.number(
               "SELECT EXISTS (SELECT 1 FROM avatar_attachments WHERE state = ? AND "
               "json_extract(nullif(meta_data, ''), '$.uploadError') IS NULL)",
               {int(AttachmentState::QueuedForUpload)}) != 0;
  });
}

Task<> PodcastFilesRepository::forgetAvatar(QString fileId) const {
  return database_->execute("DELETE FROM avatar_attachments WHERE id = ?", {fileId});
}

// ---- Files of earlier versions

Task<bool> PodcastFilesRepository::hasUnmigratedUploads() const {
  return database_->read([](Reader& reader) {
    return reader.number(
               "SELECT EXISTS (SELECT 1 FROM orvo_attachments_queue WHERE state = ?1 UNION ALL SELECT 1 FROM "
               "project_attachments_queue WHERE state = ?1)",
               {int(LegacyAttachmentState::WaitingForUpload)}) != 0;
  });
}

Task<> PodcastFilesRepository::forgetLegacyAttachment(QString fileId, bool avatar) const {
  return database_->write([fileId, avatar](Transaction& transaction) {
    // Recordings had two old queues and the id may be in either, so both are tried; deleting from
    // the one without it changes nothing.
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

Task<bool> PodcastFilesRepository::migrationComplete() const {
  // The one value left to bind is the owner: migrateAttachments writes its row with the owner's id
  // as the row's id.
  return finds("SELECT 1 FROM local_sync_migration WHERE complete = 1 AND id = ?");
}

Task<> PodcastFilesRepository::migrateAttachments(QList<PodcastAsset> assets,
                                                  QHash<QString, qint64> sizes) const {
  // Everything happens in one transaction, so the old rows can't vanish without their successors
  // and the completion row being written.
  return database_->write([assets, sizes, owner = ownerId_](Transaction& transaction) {
    QHash<QString, int> before;
    // orvo_attachments_queue is read last, so its state replaces that of project_attachments_queue
    // when an id is in both.
    for (const char* table : {"project_attachments_queue", "orvo_attachments_queue"})
      transaction.each(QStringLiteral("SELECT id, state FROM %1").arg(table), {},
                       [&](const Row& row) { before[row.text(0)] = int(row.integer(1)); });
    QList<SqlValues> ids;
    for (const PodcastAsset& asset : assets) {
      const QString filename = asset.filename();
      // sizes is keyed by filename, and being a key is what counts: a file of 0 bytes is here,
      // too.
      const bool isHere = sizes.contains(filename);
      // -1 means that neither old queue had a row for this file.
      const int state = before.value(asset.id, -1);
      const bool waitsForUpload = state == int(LegacyAttachmentState::WaitingForUpload);
      const bool waitsForDelete = state == int(LegacyAttachmentState::WaitingForDelete);
      const bool wasWanted = state == 0 || state == 1;
      if ((isHere || wasWanted) && asset.recordingId) setIntent(transaction, owner, *asset.recordingId, true);
      if (isHere) {
        recordFile(transaction, asset, sizes[filename]);
        // A file that wasn't waiting for upload is entered as unverified, unless it already counts
        // as uploaded. One that was waiting keeps the value from recordFile.
        if (!waitsForUpload)
          transaction.run(
              "UPDATE local_podcast_files SET remote_safe = ? WHERE id = ? AND owner_id = ? AND remote_safe "
              "IS NOT 1",
              {kUnverifiedFile, asset.id, owner});
      }
      // A file of 500 bytes without an old row becomes Synced, with its filename as local_uri and
      // size 500. One that waits for deletion and isn't here becomes QueuedForDeletion, with no
      // local_uri and no size. A file neither here nor waiting gets no row.
      if (isHere || waitsForUpload || waitsForDelete)
        adoptAttachment(transaction, asset,
                        {.state = waitsForUpload   ? AttachmentState::QueuedForUpload
                                  : waitsForDelete ? AttachmentState::QueuedForDeletion
                                                   : AttachmentState::Synced,
                         .synced = !waitsForUpload && !waitsForDelete,
                         .local = isHere || waitsForUpload,
                         .bytes = isHere ? std::optional(sizes[filename]) : std::nullopt});
      // Each asset is listed, adopted or not, so its old rows go in any case. Old rows of files
      // outside assets remain.
      ids.append({asset.id});
    }
    transaction.runEach("DELETE FROM orvo_attachments_queue WHERE id = ?", ids);
    transaction.runEach("DELETE FROM project_attachments_queue WHERE id = ?", ids);
    transaction.run("INSERT OR REPLACE INTO local_sync_migration(id, owner_id, complete) VALUES (?1, ?1, 1)",
                    {owner});
  });
}
