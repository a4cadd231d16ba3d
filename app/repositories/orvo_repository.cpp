/*
 * Reads and writes the audio versions of recordings. Their order in time carries meaning:
 * deleteSessionOrvos keeps the first one as the original, and create therefore stamps each new
 * version after the newest. What must fit together with other writes takes the caller's
 * transaction, while the rest opens its own read or write. Failed writes are mostly logged with a
 * text of their own.
 */
#include "app/repositories/orvo_repository.h"

#include "app/repositories/assignments.h"
#include "app/repositories/repository_write.h"
#include "core/values/stored_after.h"

namespace {
// Times are compared as times: rows hold them in three forms.
const QString kOldestFirst = QStringLiteral(
    "FROM orvos WHERE owner_id = ? AND recording_id = ? ORDER BY julianday(created_at), created_at, id");

/// Right after the newest version of the recording, or the wanted time when that is later.
QString afterNewest(Transaction& transaction, const Orvo& orvo) {
  const QString newest = transaction.text(
      "SELECT created_at FROM orvos WHERE owner_id = ? AND recording_id = ? ORDER BY julianday(created_at) "
      "DESC LIMIT 1",
      {orvo.ownerId, orvo.recordingId});
  // With the newest version at 12:00, a wanted 11:59 becomes a time just after 12:00, and a wanted
  // 12:05 stays. A time that can't be parsed is stored as it came.
  const auto wanted = TimeFormatUtils::parseStored(orvo.createdAt);
  return wanted ? storedAfter(newest, *wanted) : orvo.createdAt;
}

void edit(Transaction& transaction, const QString& id, const Assignments& row) {
  transaction.run(row.sql("orvos"), row.values(id));
}
}  // namespace

Task<QList<Orvo>> OrvoRepository::getForRecording(QString ownerId, QString recordingId) const {
  return database_->read(
      [ownerId, recordingId](Reader& reader) { return getForRecording(reader, ownerId, recordingId); });
}

QList<Orvo> OrvoRepository::getForRecording(Reader& reader, const QString& ownerId,
                                            const QString& recordingId) {
  // The order ends with created_at and id, so versions of the same moment come in the same order
  // on each read, and the first one doesn't change.
  return reader.all("SELECT * " + kOldestFirst, {ownerId, recordingId}, Orvo::fromRow);
}

Task<std::optional<Orvo>> OrvoRepository::getFirstForRecording(QString ownerId, QString recordingId) const {
  return database_->read([ownerId, recordingId](Reader& reader) {
    return reader.first("SELECT * " + kOldestFirst + " LIMIT 1", {ownerId, recordingId}, Orvo::fromRow);
  });
}

void OrvoRepository::create(Transaction& transaction, Orvo orvo) {
  loggedNow("Failed to create orvo", [&] {
    // The newest version is looked up in the transaction that inserts, so no other one can come in
    // between.
    transaction.run(
        "INSERT INTO orvos (id, recording_id, owner_id, audio_key, audio_ext, units_file_id, created_at, "
        "last_modified) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
        {orvo.id, orvo.recordingId, orvo.ownerId, orvo.audioKey, orvo.audioExt, orvo.unitsFileId,
         afterNewest(transaction, orvo), orvo.lastModified});
  });
}

void OrvoRepository::updateUnitsFileId(Transaction& transaction, const QString& id,
                                       const QString& unitsFileId) {
  loggedNow("Failed to update orvo units_file_id",
            [&] { edit(transaction, id, Assignments().set("units_file_id", unitsFileId)); });
}

Task<> OrvoRepository::deleteSounds(QString ownerId, QString recordingId, QString projectFileId,
                                    QStringList audioKeys) const {
  // The project is checked by the statement that deletes. Once the recording has another project
  // file, which may need these sounds, nothing goes. ?2 stands for the recording in both places.
  const char* const sql =
      "DELETE FROM orvos WHERE owner_id = ?1 AND recording_id = ?2 AND audio_key = ?3 AND EXISTS "
      "(SELECT 1 FROM recordings WHERE id = ?2 AND orvoproj_file_id = ?4)";
  const auto run = [=](Transaction& transaction) {
    // One transaction for all keys: either every deletion takes effect or none does.
    for (const QString& key : audioKeys) transaction.run(sql, {ownerId, recordingId, key, projectFileId});
  };
  return logged(database_->write(run), "Failed to delete orvos that no project needs");
}

Task<> OrvoRepository::deleteForRecording(QString ownerId, QString recordingId) const {
  return logged(
      database_->execute("DELETE FROM orvos WHERE recording_id = ? AND owner_id = ?", {recordingId, ownerId}),
      "Failed to delete orvos for recording");
}

void OrvoRepository::deleteSessionOrvos(Transaction& transaction, const QString& ownerId,
                                        const QString& recordingId) {
  loggedNow("Failed to delete session orvos", [&] {
    // Must be read before the deletion, which spares this id. Of versions A, B and C, in order of
    // creation, B and C go, and A stays without its units.
    const QString original =
        transaction.text("SELECT id " + kOldestFirst + " LIMIT 1", {ownerId, recordingId});
    transaction.run("DELETE FROM orvos WHERE recording_id = ? AND owner_id = ? AND id != ?",
                    {recordingId, ownerId, original});
    edit(transaction, original, Assignments().set("units_file_id", {}));
  });
}

void OrvoRepository::replaceAudio(Transaction& transaction, const Orvo& orvo, const QString& audioKey) {
  // Read and replaced in one transaction, so the audio can't change between the check and the
  // edit. A version that is gone or has another owner throws as well.
  const auto stored =
      transaction.first("SELECT audio_key FROM orvos WHERE id = ? AND owner_id = ?", {orvo.id, orvo.ownerId},
                        [](const Row& row) { return row.optionalText(0); });
  if (!stored || *stored != orvo.audioKey) throw AudioChangedElsewhere();
  // The extension becomes "wav" whatever it was, so the new audio has to be in that format.
  edit(transaction, orvo.id, Assignments().set("audio_key", audioKey).set("audio_ext", "wav"));
}
