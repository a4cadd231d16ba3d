/*
 * Keeps the contacts of an account and whose voice is whose. Several queries are built by one
 * function for both a single read and a watch, so the two can't differ. Deletion has two stages:
 * softDelete sets deleted_at, restore clears it, and remove erases just what still has it. A voice
 * is named by adding rows to contact_voice_embeddings, and nameVoice returns their ids so that
 * takeNameBack can delete them again.
 */
#include "app/repositories/people/contact_repository.h"

#include "app/models/record_stamps.h"
#include "app/repositories/assignments.h"
#include "app/repositories/people/voice_owner.h"
#include "app/repositories/repository_write.h"
#include "core/values/json.h"
#include "core/values/speaker_marker.h"

namespace {

// "last_name IS NULL" is 0 for contacts with a last name and 1 for those without, which puts the
// latter at the end. The id settles equal names.
constexpr const char* kAll =
    "SELECT * FROM contacts WHERE owner_id = ? AND deleted_at IS NULL ORDER BY last_name IS NULL, last_name, "
    "first_name, id";
// Compared as times, not as text, with the latest deletion first.
constexpr const char* kTrash =
    "SELECT * FROM contacts WHERE owner_id = ? AND deleted_at IS NOT NULL ORDER BY julianday(deleted_at) "
    "DESC, id";

// The function returned may run long after this call, so it holds its own copy of the owner's id.
// The text of the query is kept as a pointer and must outlive it, as the constants above do.
auto listOf(const char* sql, const QString& ownerId) {
  return [sql, ownerId](Reader& reader) -> QList<Contact> {
    return reader.all(sql, {ownerId}, Contact::fromRow);
  };
}

// There is no condition on deleted_at, so a contact in the trash is found as well.
auto byEmail(const QString& email, const QString& ownerId) {
  return [=](Reader& reader) -> std::optional<Contact> {
    return reader.first("SELECT * FROM contacts WHERE owner_id = ? AND email = ? LIMIT 1", {ownerId, email},
                        Contact::fromRow);
  };
}

// The voices go in as one JSON array, which json_each turns into a row each, so the statement is
// the same for any number of them. A voice without a contact has no entry in the result, and
// somebody with two voices stands under both.
auto speakersOf(const QString& recordingId, const QStringList& voices) {
  return [recordingId, asked = toJsonText(Json(voices))](Reader& reader) {
    ContactRepository::Speakers speakers;
    reader.each(
        "SELECT contacts.*, asked.value AS voice FROM json_each(?1) AS asked JOIN contacts ON "
        "contacts.id = " +
            ownerOfVoice("asked.value", "?2"),
        {QString::fromUtf8(asked), recordingId},
        [&](const Row& row) { speakers.insert(row.text("voice"), Contact::fromRow(row)); });
    return speakers;
  };
}

}  // namespace

WatchQuery ContactRepository::watchAll(QString ownerId, std::function<void(Contacts)> changed,
                                       WatchFailed failed) const {
  return database_->watch(listOf(kAll, ownerId), std::move(changed), {.failed = std::move(failed)});
}

WatchQuery ContactRepository::watchTrash(QString ownerId, std::function<void(Contacts)> changed,
                                         WatchFailed failed) const {
  return database_->watch(listOf(kTrash, ownerId), std::move(changed), {.failed = std::move(failed)});
}

Task<ContactRepository::Contacts> ContactRepository::getAll(QString ownerId) const {
  return database_->read(listOf(kAll, ownerId));
}

Task<std::optional<Contact>> ContactRepository::getById(QString id, QString ownerId) const {
  return database_->read([=](Reader& reader) {
    return reader.first("SELECT * FROM contacts WHERE id = ? AND owner_id = ?", {id, ownerId},
                        Contact::fromRow);
  });
}

Task<std::optional<Contact>> ContactRepository::getByEmail(QString email, QString ownerId) const {
  return database_->read(byEmail(email, ownerId));
}

WatchQuery ContactRepository::watchByEmail(QString email, QString ownerId,
                                           std::function<void(std::optional<Contact>)> changed,
                                           WatchFailed failed) const {
  return database_->watch(byEmail(email, ownerId), std::move(changed), {.failed = std::move(failed)});
}

WatchQuery ContactRepository::watchAvatarFiles(std::function<void()> changed) const {
  // The count just ties the watch to the table. Its value is dropped, and the caller learns only
  // that something changed.
  return database_->watch(
      [](Reader& reader) { return reader.number("SELECT count(*) FROM avatar_attachments"); },
      [changed = std::move(changed)](qint64) { changed(); }, {.throttle = 250});
}

Task<QHash<QString, int>> ContactRepository::getColorUsageCounts() const {
  return database_->read([](Reader& reader) {
    QHash<QString, int> counts;
    // A color that no contact outside the trash has is missing from the result instead of standing
    // there with 0.
    reader.each(
        "SELECT color, count(*) FROM contacts WHERE deleted_at IS NULL AND color IS NOT NULL GROUP BY color",
        {}, [&](const Row& row) { counts[row.text(0)] = int(row.integer(1)); });
    return counts;
  });
}

Task<> ContactRepository::create(Contact contact) const {
  // Id and both times are stored as the contact brings them, so they must be set before.
  return logged(
      database_->execute(
          "INSERT INTO contacts (id, owner_id, email, first_name, last_name, job_title, "
          "avatar_file_id, color, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
          {contact.id, contact.ownerId, contact.email, contact.firstName, contact.lastName, contact.jobTitle,
           contact.avatarFileId, contact.color, contact.createdAt, contact.updatedAt}),
      "Failed to create contact");
}

Task<> ContactRepository::update(QString id, ContactChanges changes) const {
  // A change that isn't set leaves its column alone. One that is set is written even when it's
  // empty, and all but the first name pass through orNull on the way.
  Assignments row;
  if (changes.firstName) row.set("first_name", *changes.firstName);
  if (changes.lastName) row.set("last_name", orNull(*changes.lastName));
  if (changes.jobTitle) row.set("job_title", orNull(*changes.jobTitle));
  if (changes.email) row.set("email", orNull(*changes.email));
  if (changes.avatarFileId) row.set("avatar_file_id", orNull(*changes.avatarFileId));
  if (changes.color) row.set("color", orNull(*changes.color));
  // Without any column to set there is no statement to run.
  if (row.isEmpty()) co_return;
  co_await logged(database_->execute(row.sql("contacts"), row.values(id)), "Failed to update contact");
}

Task<> ContactRepository::softDelete(QString id) const {
  const auto row = Assignments().set("deleted_at", storedNow());
  return logged(database_->execute(row.sql("contacts"), row.values(id)), "Failed to soft-delete contact");
}

Task<> ContactRepository::restore(QString id) const {
  const auto row = Assignments().set("deleted_at", {});
  return logged(database_->execute(row.sql("contacts"), row.values(id)), "Failed to restore contact");
}

Task<> ContactRepository::remove(QString id) const {
  return logged(database_->write([id](Transaction& transaction) {
    // Checked in the transaction that deletes: a contact restored in the meantime stays, along
    // with its links to recordings, and the call ends without an error.
    const char* isInTrash = "SELECT count(*) FROM contacts WHERE id = ? AND deleted_at IS NOT NULL";
    if (!transaction.number(isInTrash, {id})) return;
    transaction.run("DELETE FROM recording_contacts WHERE contact_id = ?", {id});
    transaction.run("DELETE FROM contacts WHERE id = ?", {id});
  }),
                "Failed to delete contact");
}

Task<ContactRepository::Speakers> ContactRepository::getSpeakers(QString recordingId,
                                                                 QStringList voices) const {
  return database_->read(speakersOf(recordingId, voices));
}

WatchQuery ContactRepository::watchSpeakers(QString recordingId, QStringList voices,
                                            std::function<void(Speakers)> changed, WatchFailed failed) const {
  return database_->watch(speakersOf(recordingId, voices), std::move(changed), {.failed = std::move(failed)});
}

Task<QStringList> ContactRepository::nameVoice(QString voice, QString recordingId, QString contactId,
                                               QString ownerId) const {
  // Both ids are returned even when the second row isn't written. Deleting an id that has no row
  // changes nothing.
  const QStringList naming = {newId(), newId()};
  const auto write = [=](Transaction& transaction) {
    const auto say = [&](const QString& id, const QString& speaker) {
      // max() without GROUP BY gives exactly one row, even for an embedding_id that has none yet,
      // so one row is inserted in either case. later_than gets the newest time stored for the same
      // embedding_id, or null.
      transaction.run(
          "INSERT INTO contact_voice_embeddings (id, contact_id, embedding_id, owner_id, created_at) SELECT "
          "?1, ?2, ?3, ?4, later_than(max(created_at)) FROM contact_voice_embeddings WHERE embedding_id = ?3",
          {id, orNull(contactId), speaker, ownerId});
    };
    // What is said of the voice in this recording is written in any case. An empty contactId is
    // stored there too, and says that the voice belongs to nobody here.
    say(naming[0], speakerIn(recordingId, voice));
    // Counts contacts, not namings: a voice whose contact was erased for good is free for a new
    // name, while one in the trash still holds it. If "a2" is Ann's already, naming it Ben in
    // recording "2" adds the row for that recording alone.
    const bool hasName = transaction.number(
        "SELECT count(*) FROM contacts WHERE id IN (SELECT contact_id FROM contact_voice_embeddings WHERE "
        "embedding_id = ?)",
        {voice});
    if (!hasName && !contactId.isEmpty()) say(naming[1], voice);
  };
  // The ids are handed out once the rows are stored. When the write fails, the caller gets the
  // exception instead.
  co_await logged(database_->write(write), "Failed to save whose voice it is");
  co_return naming;
}

Task<> ContactRepository::takeNameBack(QStringList naming) const {
  // Earlier rows were never overwritten, so once these are gone, what was said before holds again.
  // Both go in one transaction, and no reader sees half of a naming.
  return logged(database_->write([naming](Transaction& transaction) {
    for (const QString& id : naming)
      transaction.run("DELETE FROM contact_voice_embeddings WHERE id = ?", {id});
  }),
                "Failed to take a voice's name back");
}
