#pragma once

#include <QHash>
#include <QSet>
#include <compare>
#include <functional>
#include <memory>

#include "app/models/multitrack_preparation.h"
#include "app/repositories/watch_failure.h"
#include "sync/database.h"

/// The account's multitrack preparations. Every change is a revision of its own, and the newest one is the
/// preparation: of what this computer saved and what came from others. A document that can't be read is
/// logged and left out.
///
/// Writes throw std::runtime_error with a text for the user, and nothing has changed.
class MultitrackRepository {
 public:
  MultitrackRepository(std::shared_ptr<Database> database, QString ownerId)
      : database_(std::move(database)), ownerId_(std::move(ownerId)) {}

  const std::shared_ptr<Database>& database() const { return database_; }
  const QString& ownerId() const { return ownerId_; }

  // ---- Reading. Latest edit first.

  enum Include { Present, WithTrash, WithTrashAndDeleted };
  Task<QList<MultitrackPreparation>> getAll(Include include = Present) const;
  WatchQuery watchAll(std::function<void(QList<MultitrackPreparation>)> changed, WatchFailed failed = {},
                      Include include = Present) const;
  /// The revision that this computer saved last. Others may have made newer ones.
  Task<std::optional<MultitrackPreparation>> getSavedHere(QString id) const;
  /// The preparations with a document that can't be read: nobody knows which files they use.
  Task<QSet<QString>> getUnreadable() const;
  /// By the time of the edit, then by revision id.
  static std::strong_ordering compare(const MultitrackPreparation& a, const MultitrackPreparation& b);

  // ---- Changing

  /// Inside the caller's transaction, on a thread of the database. Throws for a preparation that became a
  /// recording on another device, unless this revision is linked to it, too.
  static void save(Transaction& transaction, const QString& ownerId,
                   const MultitrackPreparation& preparation);
  /// For good. Its files are the attachment queue's matter.
  Task<> remove(MultitrackPreparation preparation) const;
  Task<MultitrackPreparation> rename(QString id, QString title) const;
  Task<> setTrashed(QString id, bool trashed) const;
  /// Throws when it already became another recording.
  Task<MultitrackPreparation> linkRecording(MultitrackPreparation preparation, QString recordingId) const;
  /// The recording made of it is gone, and the preparation goes on as a new one with the same files. The old
  /// one is removed: nothing else undoes a link on every device.
  Task<MultitrackPreparation> unlink(MultitrackPreparation preparation) const;
  /// Uploads what was saved here before others could see it.
  Task<> publishLocalDrafts() const;

  /// The stored time of a change that was made at `at`. It lies after that of the revision that was changed,
  /// whatever the clock of the computer that made it said.
  QString timeOfChange(const MultitrackPreparation& changed, const QString& at) const;

  // ---- Files on this computer

  Task<> requestDownload(QString id) const;
  Task<> forgetDownload(QString id) const;
  /// Requests for the project alone count for one run of the program.
  Task<> forgetProjectRequests() const;
  /// By preparation id: true for every file, false for the project alone.
  Task<QHash<QString, bool>> downloadRequests() const;
  /// Says that a request or a preparation changed.
  WatchQuery watchDownloadRequests(std::function<void()> changed, WatchFailed failed = {}) const;

  /// The preparations of which a file or the document waits for its upload.
  Task<QSet<QString>> getWaitingForUpload() const;
  Task<bool> preparationHasPendingUploads(QString id) const;
  /// Whether a file waits for its upload.
  Task<bool> hasPendingUploads() const;
  /// Says that files came, went or were transferred.
  WatchQuery watchTransfers(std::function<void()> changed, WatchFailed failed = {}) const;
  /// Says that files came, went or were transferred, or that a document was uploaded.
  WatchQuery watchFileStates(std::function<void()> changed, WatchFailed failed = {}) const;

 private:
  std::shared_ptr<Database> database_;
  QString ownerId_;
};
