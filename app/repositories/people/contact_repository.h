#pragma once

#include <QHash>
#include <functional>
#include <memory>
#include <optional>

#include "app/models/contact.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// What is absent stays as it is. An empty text removes the value.
struct ContactChanges {
  std::optional<QString> firstName;
  std::optional<QString> lastName;
  std::optional<QString> jobTitle;
  std::optional<QString> email;
  std::optional<QString> avatarFileId;
  std::optional<QString> color;
};

/// People, and whose voice is whose. Writes log their failure and pass it on.
class ContactRepository {
 public:
  using Contacts = QList<Contact>;

  explicit ContactRepository(std::shared_ptr<Database> database) : database_(std::move(database)) {}

  // ---- People. Lists leave out the trash, by last and first name; whoever has no last name comes last.

  WatchQuery watchAll(QString ownerId, std::function<void(Contacts)> changed, WatchFailed failed = {}) const;
  /// Only those in the trash, the last deleted first.
  WatchQuery watchTrash(QString ownerId, std::function<void(Contacts)> changed,
                        WatchFailed failed = {}) const;
  Task<Contacts> getAll(QString ownerId) const;
  /// Also somebody in the trash.
  Task<std::optional<Contact>> getById(QString id, QString ownerId) const;
  /// One of those with exactly this address, also in the trash.
  Task<std::optional<Contact>> getByEmail(QString email, QString ownerId) const;
  WatchQuery watchByEmail(QString email, QString ownerId, std::function<void(std::optional<Contact>)> changed,
                          WatchFailed failed = {}) const;
  /// Told when a picture comes to this computer or goes.
  WatchQuery watchAvatarFiles(std::function<void()> changed) const;
  /// How many people have each colour, by its text.
  Task<QHash<QString, int>> getColorUsageCounts() const;

  Task<> create(Contact contact) const;
  Task<> update(QString id, ContactChanges changes) const;
  Task<> softDelete(QString id) const;
  Task<> restore(QString id) const;
  /// For good, unless somebody has taken it out of the trash. Their voices stay theirs, and so nobody's.
  Task<> remove(QString id) const;

  // ---- Voices. Whose one is, is said for each recording: see `ownerOfVoice`.

  using Speakers = QHash<QString, Contact>;  ///< By voice. Also contacts in the trash.

  Task<Speakers> getSpeakers(QString recordingId, QStringList voices) const;
  WatchQuery watchSpeakers(QString recordingId, QStringList voices, std::function<void(Speakers)> changed,
                           WatchFailed failed = {}) const;
  /// It is this contact's, or nobody's without one. No other recording changes its name, but one that has
  /// none gets it. Returns what takes that back.
  Task<QStringList> nameVoice(QString voice, QString recordingId, QString contactId, QString ownerId) const;
  Task<> takeNameBack(QStringList naming) const;

 private:
  std::shared_ptr<Database> database_;
};
