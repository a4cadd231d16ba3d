#pragma once

#include <QDateTime>
#include <QHash>
#include <QSet>
#include <functional>
#include <memory>

#include "app/models/podcast_asset.h"
#include "app/models/podcast_local_copy.h"
#include "app/models/recording.h"
#include "app/repositories/watch_failure.h"
#include "sync/attachment.h"
#include "sync/database.h"

/// One file of a recording that this computer holds.
struct LocalPodcastFile {
  PodcastAsset asset;
  qint64 bytes = 0;
  bool remoteSafe = false;  ///< The cloud holds the same content.
  bool unverified = false;  ///< An earlier version's file: whether the cloud holds it has yet to be checked.
  std::optional<QString> uploadError;

  /// Removing it would lose what exists nowhere else.
  bool isUnsafe() const { return !remoteSafe && asset.kind != PodcastAssetKind::WorkingCopy; }
};

/// What is known of one recording's files, read at one moment.
struct RecordingFilesOnRecord {
  bool enabled = false;  ///< They are wanted here.
  bool uploadFailed = false;
  bool downloadFailed = false;
  QList<PodcastAsset> needed;
  QHash<QString, AttachmentState> states;  ///< By file id; only files that the queue knows.
};

struct PodcastAssetFilter {
  std::optional<QString> recordingId;
  bool allReferences = false;  ///< Also what an unedited recording refers to but doesn't need.
};

/// How a file that is already there enters an attachment table.
struct AttachmentAdoption {
  AttachmentState state = AttachmentState::Synced;
  bool synced = false;  ///< It was transferred.
  bool local = false;   ///< Its file is on this computer.
  std::optional<qint64> bytes;
  bool avatar = false;  ///< Into the table of contacts' pictures.
};

/// The local copies of one account's recordings: which files are wanted here, which are here, and what became
/// of their transfers. Nothing of it is synced except what `finishDeleting` deletes.
///
/// A recording is wanted here while its sync intent is enabled. Setting the intent anew also forgets a failed
/// download. Rows that name a file unsafely or can't be read are logged and left out.
class PodcastFilesRepository {
 public:
  PodcastFilesRepository(std::shared_ptr<Database> database, QString ownerId)
      : database_(std::move(database)), ownerId_(std::move(ownerId)) {}

  const QString& ownerId() const { return ownerId_; }
  const std::shared_ptr<Database>& database() const { return database_; }

  // ---- What recordings need

  /// The files that the owner's recordings need, then the extra ones. Each id once.
  Task<QList<PodcastAsset>> getAssets(PodcastAssetFilter filter = {}) const;
  /// Further files that a recording needs beyond its audio versions.
  Task<> addExtraAssets(QList<PodcastAsset> assets) const;
  Task<RecordingFilesOnRecord> getFilesOf(QString recordingId) const;
  /// What this computer must hold or still upload.
  Task<QList<PodcastAsset>> getRequired() const;
  WatchQuery watchRequired(std::function<void(QList<PodcastAsset>)> changed, WatchFailed failed = {}) const;
  /// The pictures of all contacts, also of those in the trash.
  Task<QList<PodcastAsset>> getAvatars() const;
  WatchQuery watchAvatars(std::function<void(QList<PodcastAsset>)> changed, WatchFailed failed = {}) const;

  // ---- Wanted or not

  Task<bool> isEnabled(QString recordingId) const;
  /// False, and nothing changed, while the recording waits for its permanent deletion.
  Task<bool> setEnabled(QString recordingId, bool enabled, bool cleanupPending = false) const;
  /// Wants every recording made since then that has no intent yet.
  Task<> adoptNewArrivals(QDateTime since) const;
  /// Says that recordings came, went or changed.
  WatchQuery watchArrivals(std::function<void()> changed, WatchFailed failed = {}) const;
  /// Names the recordings that were deleted for good, on whatever computer.
  WatchQuery watchDeletions(std::function<void(QStringList recordingIds)> deleted) const;

  // ---- The files that are here

  /// Notes a stored file. What is safe in the cloud stays so; its last upload error is forgotten.
  Task<> recordFile(PodcastAsset asset, qint64 bytes, bool remoteSafe = false) const;
  static void recordFile(Transaction& transaction, const PodcastAsset& asset, qint64 bytes,
                         bool remoteSafe = false);
  /// Notes new content, of which the cloud holds nothing yet, beside its row in the attachment table.
  static void recordSavedFile(Transaction& transaction, const PodcastAsset& asset, qint64 bytes);
  Task<> markUploaded(QString fileId) const;
  /// Notes what a transfer brought to the cloud, unless the file was saved anew since then.
  Task<> markUploaded(Attachment transferred) const;
  Task<> forgetFile(QString fileId) const;
  Task<QList<LocalPodcastFile>> getInventory(std::optional<QString> recordingId = {}) const;

  /// A file that is imported, before any synced row refers to it. Its recording is wanted here from now on.
  /// False, and nothing changed, when that waits for its permanent deletion.
  Task<bool> recordStagedImport(PodcastAsset asset, qint64 bytes) const;
  /// It lies in place now. False when it was forgotten meanwhile.
  Task<bool> recordStagedSize(QString fileId, qint64 bytes) const;
  /// Imports that haven't reached the cloud whole. Those that the back end works on count as uploaded.
  Task<QList<PodcastAsset>> unfinishedImports() const;
  /// Forgets a staged file, and that its recording is wanted here if there is none.
  Task<> forgetImport(PodcastAsset asset) const;
  /// File name below the storage root, and size.
  Task<QHash<QString, qint64>> stagedImports() const;
  /// A synced row refers to it now: the cloud has it, and it is never downloaded.
  Task<> adoptStagedImport(PodcastAsset asset, qint64 bytes) const;

  // ---- The state of the copies

  /// All of the owner's, also in the trash, newest first, without transcripts and metadata.
  Task<QList<Recording>> getRecordings() const;
  /// By recording id; only recordings with an intent.
  Task<QHash<QString, PodcastLocalCopy>> getCopies() const;
  /// Says that `getCopies` may answer differently. Usage events don't count.
  WatchQuery watchCopies(std::function<void()> changed, WatchFailed failed = {}) const;
  /// Recordings with changes that wait for their upload.
  Task<QSet<QString>> pendingRecordingChanges() const;
  /// Whether anything that the user made waits for its upload. Usage events don't count.
  Task<bool> hasPendingChanges() const;

  // ---- Permanent deletion. The mark survives a restart.

  Task<> markDeleting(QString recordingId) const;
  Task<bool> isDeleting(QString recordingId) const;
  Task<QStringList> pendingDeletions() const;
  Task<QStringList> pendingCleanup() const;
  /// Deletes the recording, its audio versions and all that is known of its files; last, the mark. Nothing
  /// when the recording was taken out of the trash meanwhile, which takes the mark away.
  Task<> finishDeleting(QString recordingId) const;

  // ---- Rows of the attachment tables

  Task<QList<Attachment>> recordingAttachments(QString recordingId) const;
  /// Drops the recording's rows, and what older versions' tables hold of these files.
  Task<> discardAttachments(QString recordingId, QSet<QString> fileIds) const;
  /// Drops a file that can't be uploaded any more.
  Task<> discardUpload(QString fileId) const;
  /// Nothing when there is none of this owner.
  Task<std::optional<Attachment>> getAttachment(QString fileId) const;
  /// A row that is there already stays as it is.
  Task<> adoptAttachment(PodcastAsset asset, AttachmentAdoption adoption) const;
  static void adoptAttachment(Transaction& transaction, const PodcastAsset& asset,
                              const AttachmentAdoption& adoption);
  /// Transferred files whose local copy disappeared are downloaded again.
  Task<> requeueMissing(QStringList fileIds) const;
  Task<QList<Attachment>> pendingUploads(bool avatar = false) const;
  /// Those that the cloud has refused count as done: nothing more will become of them.
  Task<bool> hasPendingAvatarUploads() const;
  /// Drops a contact's picture from its queue.
  Task<> forgetAvatar(QString fileId) const;

  // ---- Files of earlier versions

  Task<bool> hasUnmigratedUploads() const;
  Task<> forgetLegacyAttachment(QString fileId, bool avatar = false) const;
  Task<QList<Attachment>> legacyAvatars() const;
  Task<bool> migrationComplete() const;
  /// Takes over what the earlier queues knew, all or nothing, and marks the account. `sizes` tells which of
  /// the assets' files are here, by file name.
  Task<> migrateAttachments(QList<PodcastAsset> assets, QHash<QString, qint64> sizes) const;

  // ---- Failed transfers. A file that is missing in the cloud is asked for again every 30 s, after five
  // minutes every 120 s; only then does the recording show it.

  /// "unreachable", unless another error came first.
  Task<> latchDownloadFailure(QString recordingId) const;
  /// Whether the recording shows a failure now.
  Task<bool> noteMissingRemote(QString recordingId, QDateTime now) const;
  Task<> clearDownloadErrors(QString recordingId) const;
  /// Recordings whose next download has to wait.
  Task<QSet<QString>> heldDownloads(QDateTime now) const;
  Task<std::optional<QDateTime>> nextDownloadRetry() const;
  /// Also those that are further ahead than any wait is: the computer's clock was set back since then.
  Task<> releaseDueDownloadRetries(QDateTime now) const;

  Task<> setUploadError(QString fileId, QString error) const;
  Task<std::optional<QString>> uploadError(QString fileId) const;
  Task<> clearUploadErrors(QString recordingId) const;

 private:
  /// One statement of which the last value is the owner.
  Task<> execute(const char* sql, SqlValues values) const {
    return database_->execute(sql, values << ownerId_);
  }
  /// Whether a query gives a row, asked in the same way.
  Task<bool> finds(const char* sql, SqlValues values = {}) const;
  /// The first column of every row, asked in the same way.
  Task<QStringList> texts(const char* sql, SqlValues values = {}) const;

  std::shared_ptr<Database> database_;
  QString ownerId_;
};
