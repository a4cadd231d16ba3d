#pragma once

#include <QList>
#include <QSet>
#include <QString>
#include <QStringList>
#include <exception>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/sqlite/row.h"
#include "sync/byte_stream.h"

/// Where a file stands, as stored. (Tables of older versions count differently.)
enum class AttachmentState {
  QueuedForDownload = 0,
  QueuedForUpload = 1,
  QueuedForDeletion = 2,
  Synced = 3,
  Archived = 4
};

/// One row of a queue's table.
struct Attachment {
  QString id;
  QString filename;                 ///< Relative to the account's storage, as `LocalStorage` knows it.
  std::optional<QString> localUri;  ///< The `filename`, while the file is on this computer.
  qint64 timestamp = 0;             ///< Last change of the row, in ms since the epoch.
  std::optional<qint64> size;
  QString mediaType;
  AttachmentState state = AttachmentState::QueuedForDownload;
  bool hasSynced = false;
  QString metaData;  ///< JSON that belongs to the owner of the queue.
  bool operator==(const Attachment&) const = default;

  /// The name under which its file lies here, or would.
  QString localName() const { return localUri && !localUri->isEmpty() ? *localUri : filename; }
  /// Reads `SELECT *` from an attachment table.
  static Attachment fromRow(const Row& row);
};

/// A file that this computer should hold.
struct WantedAttachment {
  QString id;
  QString filename;
  QString mediaType;
  QString metaData;
};

/// What becomes of a row whose transfer failed.
enum class AfterFailure {
  Retry,           ///< It stays queued, behind the others, and a later pass tries it again.
  Archive,         ///< It is given up. Its file is queued anew later if it is still wanted then.
  LeaveUnchanged,  ///< Nothing of the row changes; a later pass tries it again.
};

/// Thrown by a policy in place of `AfterFailure::LeaveUnchanged`.
struct TransferRetryLater : std::runtime_error {
  explicit TransferRetryLater(const QString& id)
      : std::runtime_error("TransferRetryLater(" + id.toStdString() + ")"), id(id) {}
  QString id;
};

/// The files of one account on this computer. Names are relative to its folder.
class LocalStorage {
 public:
  virtual ~LocalStorage() = default;
  virtual Task<> initialize() = 0;
  /// Replaces the file in one step once the whole content is there. Returns its size.
  virtual Task<qint64> saveFile(QString name, ByteStream& content) = 0;
  /// Those of the names that have a file. Called with thousands: it belongs on a worker.
  virtual Task<QSet<QString>> existingFiles(QStringList names) = 0;
  /// A missing file is fine.
  virtual Task<> deleteFile(QString name) = 0;
};

/// The attachments' files at the back end.
class RemoteStorage {
 public:
  virtual ~RemoteStorage() = default;
  virtual Task<> uploadFile(Attachment attachment) = 0;
  virtual Task<std::unique_ptr<ByteStream>> downloadFile(Attachment attachment) = 0;
  virtual Task<> deleteFile(Attachment attachment) = 0;
};

/// Decides about failed transfers. A failure of its own, other than TransferRetryLater, is logged and leaves
/// the row unchanged.
class AttachmentPolicy {
 public:
  virtual ~AttachmentPolicy() = default;
  virtual Task<AfterFailure> uploadFailed(Attachment attachment, std::exception_ptr error) = 0;
  virtual Task<AfterFailure> downloadFailed(Attachment attachment, std::exception_ptr error) = 0;
  virtual Task<AfterFailure> deletionFailed(Attachment attachment, std::exception_ptr error) = 0;
};
