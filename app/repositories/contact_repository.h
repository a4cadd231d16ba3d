#pragma once

#include <memory>
#include <optional>

#include "app/models/contact.h"
#include "sync/database.h"

/// People, and whose voice is whose. Writes log their failure and pass it on.
class ContactRepository {
 public:
  explicit ContactRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  /// Whose voice it is, also when that contact is in the trash.
  Task<std::optional<Contact>> getContactForEmbedding(QString embeddingId, QString ownerId) const;
  /// The voice is this contact's, and nobody else's.
  Task<> linkVoice(QString embeddingId, QString contactId, QString ownerId) const;
  Task<> unlinkVoice(QString embeddingId, QString ownerId) const;

 private:
  std::shared_ptr<Database> database_;
};
