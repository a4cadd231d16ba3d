/*
 * Makes contacts from typed details and derives the names shown for them. Optional fields that
 * were left empty are stored as absent, and displayName relies on this when it falls back from the
 * name to the address and then to a fixed text.
 */
#include "app/models/contact.h"

#include "app/models/record_stamps.h"

namespace {
std::optional<QString> presentOrNone(const QString& text) {
  return text.isEmpty() ? std::nullopt : std::optional(text);
}
}  // namespace

Contact Contact::create(const Details& details) {
  Contact contact;
  contact.id = newId();
  contact.ownerId = details.ownerId;
  contact.email = presentOrNone(details.email);
  contact.firstName = details.firstName.trimmed();
  contact.lastName = presentOrNone(details.lastName.trimmed());
  contact.jobTitle = presentOrNone(details.jobTitle.trimmed());
  contact.color = details.color;
  // One reading of the clock for both, so a new contact has equal times.
  contact.createdAt = contact.updatedAt = storedNow();
  return contact;
}

QString Contact::fullName() const {
  // simplified() removes the space left by an empty first name, so "" and "Miller" give "Miller".
  // It also joins runs of spaces within a name.
  return (lastName ? firstName + u' ' + *lastName : firstName).simplified();
}

QString Contact::displayName() const {
  const QString name = fullName();
  return name.isEmpty() ? email.value_or(QStringLiteral("Unnamed Contact")) : name;
}

QString Contact::toString() const {
  // All values go in with one call, so a "%3" within a name isn't replaced.
  return QStringLiteral("Contact(id: %1, name: %2, email: %3)")
      .arg(id, fullName(), email.value_or(QStringLiteral("null")));
}

// A new field must be added here by hand, or a change to it goes unnoticed wherever contacts are
// compared.
bool Contact::operator==(const Contact& other) const {
  return id == other.id && ownerId == other.ownerId && email == other.email && firstName == other.firstName &&
         lastName == other.lastName && jobTitle == other.jobTitle && avatarFileId == other.avatarFileId &&
         color == other.color && deletedAt == other.deletedAt && updatedAt == other.updatedAt;
}
