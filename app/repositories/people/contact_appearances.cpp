/*
 * Finds the recordings in which a contact's voices are heard, with the other known speakers of
 * each, and watches them. A read first takes the recordings, then where the contact is the host,
 * then the ids of the other speakers and their contacts, and joins all this in memory by recording
 * id. Both queries on speakers share kHeardIn, so they agree on what counts as heard.
 */
#include "app/repositories/people/contact_appearances.h"

#include <QHash>
#include <QSet>
#include <algorithm>

#include "app/repositories/people/voice_owner.h"
#include "app/repositories/recording_list_columns.h"

namespace {

// Nearly every row is the owner's: with "+" SQLite doesn't take the index of owners for a good one.

/// Takes the contact as ?1.
const QString kHeardIn =
    "(SELECT recording FROM recording_speakers WHERE speaker IN (SELECT substr(embedding_id, 1, "
    "instr(embedding_id || ' ', ' ') - 1) FROM contact_voice_embeddings WHERE contact_id = ?1) AND " +
    ownerOfVoice("speaker", "recording") + " = ?1)";

QList<ContactAppearance> readAppearances(Reader& reader, const QString& contactId, const QString& ownerId) {
  const SqlValues person{contactId, ownerId};
  QList<ContactAppearance> appearances;
  RecordingReader read;
  // kHeardIn first narrows the speakers down to the contact's voices: an embedding_id counts up to
  // its first space, and one without a space counts whole, thanks to the space appended.
  // ownerOfVoice then has the last word, since a voice can belong to somebody else in a single
  // recording.
  reader.each("SELECT " + kRecordingListColumns + " FROM recordings WHERE id IN " + kHeardIn +
                  " AND +owner_id = ?2 AND deleted_at IS NULL ORDER BY created_at DESC",
              person, [&](const Row& row) { appearances.append({.recording = read(row)}); });
  if (appearances.isEmpty()) return appearances;

  QSet<QString> hosted;
  reader.each("SELECT recording_id FROM recording_contacts WHERE contact_id = ? AND type = 'host'",
              {contactId}, [&](const Row& row) { hosted << row.text(0); });
  QHash<QString, Contact> people;
  QHash<QString, QStringList> heard;  // By recording; somebody with several voices stands there once.
  // A null owner fails the comparison with ?1, so voices that belong to nobody drop out here.
  reader.each("SELECT DISTINCT recording, " + ownerOfVoice("speaker", "recording") +
                  " AS contact FROM recording_speakers WHERE recording IN " + kHeardIn + " AND contact <> ?1",
              {contactId}, [&](const Row& row) {
                heard[row.text(0)] << row.text(1);
                // An empty contact holds the place until the loop below fills it. One that is in
                // the trash or has another owner stays empty and is left out of the others.
                people.insert(row.text(1), {});
              });
  // Prepared once and run for each person.
  const auto contact =
      reader.prepare("SELECT * FROM contacts WHERE id = ? AND owner_id = ? AND deleted_at IS NULL");
  for (auto found = people.begin(); found != people.end(); ++found)
    contact->each({found.key(), ownerId}, [&](const Row& row) { *found = Contact::fromRow(row); });

  for (ContactAppearance& appearance : appearances) {
    appearance.isHost = hosted.contains(appearance.recording.id);
    for (const QString& id : heard.value(appearance.recording.id))
      if (!people[id].id.isEmpty()) appearance.others << people[id];
    // The query gives the speakers no order, so they are sorted by name, whatever the case of its
    // letters.
    std::ranges::sort(appearance.others, {}, [](const Contact& one) { return one.displayName().toLower(); });
  }
  return appearances;
}

}  // namespace

WatchQuery watchAppearances(const std::shared_ptr<Database>& database, const QString& contactId,
                            const QString& ownerId, std::function<void(QList<ContactAppearance>)> changed,
                            WatchFailed failed) {
  // An import changes its recording many times a second.
  return database->watch(
      [contactId, ownerId](Reader& reader) { return readAppearances(reader, contactId, ownerId); },
      std::move(changed), {.throttle = 250, .failed = std::move(failed)});
}
