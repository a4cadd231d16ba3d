#include "app/repositories/people/contact_repository.h"

#include "app/models/record_stamps.h"
#include "app/repositories/assignments.h"
#include "app/repositories/repository_write.h"

namespace {

constexpr const char* kAll =
    "SELECT * FROM contacts WHERE owner_id = ? AND deleted_at IS NULL ORDER BY last_name IS NULL, last_name, "
    "first_name, id";
constexpr const char* kTrash =
    "SELECT * FROM contacts WHERE owner_id = ? AND deleted_at IS NOT NULL ORDER BY julianday(deleted_at) "
    "DESC, id";

auto listOf(const char* sql, const QString& ownerId) {
  return [sql, ownerId](Reader& reader) -> QList<Contact> {
    return reader.all(sql, {ownerId}, Contact::fromRow);
  };
}

auto byEmail(const QString& email, const QString& ownerId) {
  return [=](Reader& reader) -> std::optional<Contact> {
    return reader.first("SELECT * FROM contacts WHERE owner_id = ? AND email = ? LIMIT 1", {ownerId, email},
                        Contact::fromRow);
  };
}

void unlink(Transaction& transaction, const QString& embeddingId, const QString& ownerId) {
  transaction.run("DELETE FROM contact_voice_embeddings WHERE embedding_id = ? AND owner_id = ?",
                  {embeddingId, ownerId});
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
  return database_->watch(
      [](Reader& reader) { return reader.number("SELECT count(*) FROM avatar_attachments"); },
      [changed = std::move(changed)](qint64) { changed(); }, {.throttle = 250});
}

Task<QHash<QString, int>> ContactRepository::getColorUsageCounts() const {
  return database_->read([](Reader& reader) {
    QHash<QString, int> counts;
    reader.each(
        "SELECT color, count(*) FROM contacts WHERE deleted_at IS NULL AND color IS NOT NULL GROUP BY color",
        {}, [&](const Row& row) { counts[row.text(0)] = int(row.integer(1)); });
    return counts;
  });
}

Task<> ContactRepository::create(Contact contact) const {
  return logged(
      database_->execute(
          "INSERT INTO contacts (id, owner_id, email, first_name, last_name, job_title, "
          "avatar_file_id, color, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
          {contact.id, contact.ownerId, contact.email, contact.firstName, contact.lastName, contact.jobTitle,
           contact.avatarFileId, contact.color, contact.createdAt, contact.updatedAt}),
      "Failed to create contact");
}

Task<> ContactRepository::update(QString id, ContactChanges changes) const {
  Assignments row;
  if (changes.firstName) row.set("first_name", *changes.firstName);
  if (changes.lastName) row.set("last_name", orNull(*changes.lastName));
  if (changes.jobTitle) row.set("job_title", orNull(*changes.jobTitle));
  if (changes.email) row.set("email", orNull(*changes.email));
  if (changes.avatarFileId) row.set("avatar_file_id", orNull(*changes.avatarFileId));
  if (changes.color) row.set("color", orNull(*changes.color));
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
    const char* isInTrash = "SELECT count(*) FROM contacts WHERE id = ? AND deleted_at IS NOT NULL";
    if (!transaction.number(isInTrash, {id})) return;
    transaction.run("DELETE FROM contact_voice_embeddings WHERE contact_id = ?", {id});
    transaction.run("DELETE FROM recording_contacts WHERE contact_id = ?", {id});
    transaction.run("DELETE FROM contacts WHERE id = ?", {id});
  }),
                "Failed to delete contact");
}

WatchQuery ContactRepository::watchContactsByVoice(QString ownerId,
                                                   std::function<void(QHash<QString, Contact>)> changed,
                                                   WatchFailed failed) const {
  return database_->watch(
      [ownerId](Reader& reader) {
        QHash<QString, Contact> contacts;
        reader.each(
            "SELECT contacts.*, voice FROM contacts JOIN voice_owners AS links ON links.contact_id = "
            "contacts.id WHERE links.owner_id = ?1 AND contacts.owner_id = ?1",
            {ownerId}, [&](const Row& row) { contacts.insert(row.text("voice"), Contact::fromRow(row)); });
        return contacts;
      },
      std::move(changed), {.failed = std::move(failed)});
}

Task<std::optional<Contact>> ContactRepository::getContactForEmbedding(QString embeddingId,
                                                                       QString ownerId) const {
  return database_->read([embeddingId, ownerId](Reader& reader) {
    return reader.first(
        "SELECT contacts.* FROM contacts JOIN voice_owners AS links ON links.contact_id = contacts.id WHERE "
        "links.voice = ? AND +links.owner_id = ? AND +contacts.owner_id = ?",
        {embeddingId, ownerId, ownerId}, Contact::fromRow);
  });
}

Task<> ContactRepository::linkVoice(QString embeddingId, QString contactId, QString ownerId) const {
  const auto link = ContactVoiceEmbedding::create(contactId, embeddingId, ownerId);
  return logged(database_->write([link](Transaction& transaction) {
    unlink(transaction, link.embeddingId, link.ownerId);
    transaction.run(
        "INSERT INTO contact_voice_embeddings (id, contact_id, embedding_id, owner_id, created_at) "
        "VALUES (?, ?, ?, ?, ?)",
        {link.id, link.contactId, link.embeddingId, link.ownerId, link.createdAt});
  }),
                "Failed to save voice embedding");
}

Task<> ContactRepository::unlinkVoice(QString embeddingId, QString ownerId) const {
  return logged(
      database_->write([=](Transaction& transaction) { unlink(transaction, embeddingId, ownerId); }),
      "Failed to delete voice embedding");
}
