#pragma once

#include "app/attachments/account_queue.h"
#include "app/attachments/account_transfers.h"
#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/attachments/recordings/podcast_transfer_policy.h"

/// What a clean-up of a full disk came to.
struct PodcastSyncNotice {
  bool cleanupFailed = false;
  qint64 protectedCount = 0;  ///< Recordings that kept their copies: they hold what isn't in the cloud yet.
  bool operator==(const PodcastSyncNotice&) const = default;
};

/// The files of an account's recordings: it uploads what is saved here and downloads what is wanted here.
/// File names are relative to the account's folder.
///
/// Operations that change local copies run one at a time, in the order of the calls, on the exclusive lock:
/// the last one to take, after the engine's and a recording's saved-files lock.
class PodcastAttachmentQueue : public AccountQueue<PodcastAttachmentQueue> {
 public:
  struct Setup {
    std::shared_ptr<OrvoApiService> service;
    PodcastFilesRepository repository;
    std::shared_ptr<DownloadTracker> downloads;
    QString storageRoot;
    QDateTime arrivalsSince;  ///< Recordings made since then get local copies by themselves.
    Clock& clock = SystemClock::instance();
  };
  /// Not yet started.
  static std::shared_ptr<PodcastAttachmentQueue> create(Setup setup);

  // ---- Life

  // `init` throws LocalUploadMissing when a file that waits for its upload is gone.

  /// Waits for what runs on the exclusive lock. Nothing may be called afterwards.
  Task<> close();
  const PodcastFilesRepository& repository() const { return setup_.repository; }
  const std::shared_ptr<AtomicLocalStorage>& localStorage() const { return storage_; }
  /// Its hooks belong to the account's other services.
  PodcastLocalCopies& localCopies() { return *copies_; }
  [[nodiscard]] Subscription onNotice(std::function<void(const PodcastSyncNotice&)> listener) {
    return notices_.listen(std::move(listener));
  }

  // ---- Saving. Hooks run in the transaction that queues the file, on a thread of the database.

  using Hook = AttachmentQueue::Hook;
  /// Queues a file for upload that already lies in its place. Throws LocalCopyRemovalBlocked when its
  /// recording isn't wanted here. Without `asset` it is looked up among those that recordings name.
  Task<Attachment> saveFile(QString fileId, qint64 bytes, std::optional<PodcastAsset> asset = {},
                            Hook hook = {});
  /// Copies new audio of a recording into its place and queues it for upload.
  Task<> saveReplacementAudio(PodcastAsset asset, QString source, Hook hook);

  // ---- Imports. The recording's audio bears the recording's own id.

  /// Copies the imported file into its place, so that it is never downloaded.
  Task<> stageImport(QString audioId, QString source, QString extension);
  QString stagedImportFile(const QString& audioId, const QString& extension) const;
  Task<> importUploaded(QString audioId);
  /// The upload won't succeed any more: drops the staged file and all that is known of it.
  Task<> importFailed(QString audioId);
  /// Staged files whose upload hasn't ended, also from earlier runs of the program, by their ids. Whoever
  /// uploads them says what becomes of each.
  Task<QHash<QString, QString>> unfinishedImports();

  // ---- Trying again. Every other file's waits end, too.

  Task<> retryUploads(QString recordingId);
  Task<> retryDownloads(QString recordingId);
  /// A file of the recording is damaged: all but its sound that the cloud has whole is downloaded anew. False
  /// when there is nothing of that kind.
  Task<bool> fetchAnew(QString recordingId);

  // ---- Local copies: see PodcastLocalCopies

  Task<> remove(QString recordingId) { return copies_->remove(std::move(recordingId)); }
  Task<> restore(QString recordingId);
  Task<> permanentlyDeleteRecording(QString recordingId) {
    return copies_->permanentlyDelete(std::move(recordingId));
  }
  Task<> ensureSafeToWipe() { return copies_->ensureSafeToWipe(); }

  // ---- Finding files. An id or extension that is no part of a file name throws std::invalid_argument.

  /// Throws TimedOut after two minutes in which nothing changed, and PodcastDownloadCancelled while transfers
  /// are broken off.
  Task<> waitForLocal(QString filename);
  QString getStorageDirectory() const { return storage_->root() + "/attachments"; }
  QString getLocalFile(const QString& fileId) const {
    return getLocalAudioFile(fileId, QStringLiteral("bin"));
  }
  QString getLocalAudioFile(const QString& audioId, const QString& extension) const;
  QString getLocalAudioFileFromKey(const QString& key, const std::optional<QString>& extension = {}) const;
  Task<> requeueMissing(QStringList fileIds) const {
    return setup_.repository.requeueMissing(std::move(fileIds));
  }

 private:
  struct Wanted;
  friend AccountQueue;
  explicit PodcastAttachmentQueue(Setup setup) : AccountQueue(setup.clock), setup_(std::move(setup)) {}
  void build();

  Task<> prepare();
  Task<> throwIfUploadIsMissing();
  void watch();
  Task<> adoptArrivals();

  Task<QList<WantedAttachment>> wantedFiles();
  Task<Wanted> evaluate(QList<PodcastAsset> required);
  /// Gives up the incomplete copies that the cloud has whole.
  Task<> cleanFullDisk(std::optional<QString> recordingId);

  Task<Attachment> save(QString fileId, qint64 bytes, std::optional<PodcastAsset> asset, Hook hook);
  Task<> replaceAudio(PodcastAsset asset, QString source, Hook hook);
  Task<> dropStaged(PodcastAsset asset);
  Task<> dropImport(QString audioId);
  Task<> retry(Task<> clearErrors);
  Task<bool> dropWhatTheCloudHas(QString recordingId);
  PodcastAsset importAsset(const QString& audioId, const QString& extension) const;

  Setup setup_;
  std::shared_ptr<AtomicLocalStorage> storage_;
  std::shared_ptr<PodcastRemoteStorage> remote_;
  std::shared_ptr<PodcastTransferPolicy> policy_;
  std::shared_ptr<AsyncMutex> exclusive_ = std::make_shared<AsyncMutex>(QStringLiteral("podcast files"));
  std::shared_ptr<PodcastLocalCopies> copies_;

  /// What the queue was last told to hold. None while it finds out.
  std::optional<QList<PodcastAsset>> evaluated_;
  bool diskFullPending_ = false;
  EventStream<PodcastSyncNotice> notices_;
};

/// The ids in the engine's message that audio files are "still syncing".
QSet<QString> stillSyncingAudioIds(const QString& message);
