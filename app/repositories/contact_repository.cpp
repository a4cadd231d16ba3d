/*
 * Keeps the links between voices and contacts, one contact per voice and owner. Linking first
 * removes what the voice was linked to, with the same helper that unlinking uses, and looking up
 * follows the link to the contact.
 */
#include "app/repositories/contact_repository.h"

#include "app/repositories/repository_write.h"

namespace {

// Works inside the caller's transaction and goes by voice, whichever contact it is linked to.
// Without a link it does nothing.
void unlink(Transaction& transaction, const QString& embeddingId, const QString& ownerId) {
  transaction.run("DELETE FROM contact_voice_embeddings WHERE embedding_id = ? AND owner_id = ?",
                  {embeddingId, ownerId});
}

}  // namespace

// The owner is checked on the link and on the contact, so a link to another account's contact
// finds nobody.
Task<std::optional<Contact>> ContactRepository::getContactForEmbedding(QString embeddingId,
                                                                       QString ownerId) const {
  return database_->read([embeddingId, ownerId](Reader& reader) {
    return reader.first(
        "SELECT contacts.* FROM contacts JOIN contact_voice_embeddings AS links ON links.contact_id = "
        "contacts.id WHERE links.embedding_id = ? AND links.owner_id = ? AND contacts.owner_id = ?",
        {embeddingId, ownerId, ownerId}, Contact::fromRow);
  });
}

Task<> ContactRepository::linkVoice(QString embeddingId, QString contactId, QString ownerId) const {
  const auto link = ContactVoiceEmbedding::create(contactId, embeddingId, ownerId);
  // Delete and insert share a transaction, so a failed insert doesn't cost the voice its old link.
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
