/*
 * Keeps the hosts of recordings as rows of `recording_contacts` with the type 'host', a condition
 * that each query here repeats so that rows of another type stay out. One contact can have several
 * such rows for a recording, and the yes-or-no questions and the removal are written to cope with
 * that.
 */
#include "app/repositories/people/recording_contact_repository.h"

#include "app/models/record_stamps.h"
#include "app/repositories/people/voice_owner.h"
#include "app/repositories/repository_write.h"

// The new id means that an earlier row of the same contact isn't replaced.
Task<> RecordingContactRepository::addHost(QString contactId, QString ownerId, QString recordingId) const {
  return logged(database_->execute("INSERT OR REPLACE INTO recording_contacts (id, contact_id, recording_id, "
                                   "owner_id, type, created_at) VALUES (?, ?, ?, ?, 'host', ?)",
                                   {newId(), contactId, recordingId, ownerId, storedNow()}),
                "Failed to add host");
}

// Goes by contact and recording and not by row id, so duplicates go together.
Task<> RecordingContactRepository::removeHost(QString contactId, QString recordingId) const {
  return logged(
      database_->execute(
          "DELETE FROM recording_contacts WHERE contact_id = ? AND recording_id = ? AND type = 'host'",
          {contactId, recordingId}),
      "Failed to remove host");
}

// The names given to `ownerOfVoice` are columns of `recording_speakers`, so the owner is looked up
// for each voice of the recording. An unnamed voice has the owner NULL, which equals nobody: a
// host stays unheard until a voice is named after them.
Task<bool> RecordingContactRepository::hostsUnheard(QString contactId, QString recordingId) const {
  return database_->read([contactId, recordingId](Reader& reader) {
    return reader.number(
               "SELECT EXISTS (SELECT 1 FROM recording_contacts WHERE contact_id = ?1 AND recording_id = ?2 "
               "AND type = 'host') AND NOT EXISTS (SELECT 1 FROM recording_speakers WHERE recording = ?2 "
               "AND " +
                   ownerOfVoice("speaker", "recording") + " = ?1)",
               {contactId, recordingId}) > 0;
  });
}

Task<bool> RecordingContactRepository::isHost(QString contactId, QString recordingId) const {
  return database_->read([contactId, recordingId](Reader& reader) {
    return reader.number(
               "SELECT count(*) FROM recording_contacts WHERE contact_id = ? AND recording_id = ? AND type = "
               "'host'",
               {contactId, recordingId}) > 0;
  });
}

// The ids come in no set order, and a contact with two rows is in the list twice.
WatchQuery RecordingContactRepository::watchHostIds(QString recordingId,
                                                    std::function<void(QStringList)> changed,
                                                    WatchFailed failed) const {
  return database_->watch(
      [recordingId](Reader& reader) -> QStringList {
        return reader.all(
            "SELECT contact_id FROM recording_contacts WHERE recording_id = ? AND type = 'host'",
            {recordingId}, [](const Row& row) { return row.text(0); });
      },
      std::move(changed), {.failed = std::move(failed)});
}
