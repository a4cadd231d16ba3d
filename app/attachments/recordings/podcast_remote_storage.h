#pragma once

#include <map>

#include "app/attachments/atomic_local_storage.h"
#include "app/attachments/cloud_storage.h"
#include "app/attachments/transfers/download_tracker.h"
#include "app/attachments/transfers/orvo_api_service.h"
#include "app/attachments/upload_backoff_registry.h"
#include "app/repositories/files/podcast_files_repository.h"

/// A download that nobody wants any more, or that was broken off.
struct PodcastDownloadCancelled : std::runtime_error {
  PodcastDownloadCancelled() : std::runtime_error("The download is no longer wanted") {}
};

/// The service refused this content for good. It isn't sent again until the user asks for it.
struct PodcastUploadSuspended : std::runtime_error {
  PodcastUploadSuspended() : std::runtime_error("The upload was refused before") {}
};

/// The files of recordings, and contacts' pictures, in the cloud. Knows the transfers in flight, so that they
/// can be broken off.
class PodcastRemoteStorage : public CloudStorage, public std::enable_shared_from_this<PodcastRemoteStorage> {
 public:
  struct Setup {
    std::shared_ptr<OrvoApiService> service;
    PodcastFilesRepository repository;
    std::shared_ptr<DownloadTracker> downloads;
    std::shared_ptr<UploadBackoffRegistry> backoff;
    QString storageRoot;
    Clock& clock = SystemClock::instance();
  };
  explicit PodcastRemoteStorage(Setup setup);

  Task<> uploadFile(Attachment attachment) override;
  Task<std::unique_ptr<ByteStream>> downloadFile(Attachment attachment) override;

  // ---- For the local storage, which writes what is downloaded

  /// Throws PodcastDownloadCancelled when the download is no longer wanted.
  Task<> beforeCommit(QString filename);
  Task<> didSave(QString filename, qint64 bytes);

  /// Breaks off the transfers of these recordings, and every later download of theirs until `allow`.
  void cancelRecordings(const QSet<QString>& recordingIds);
  void allow(const QString& recordingId) { cancelledRecordings_.remove(recordingId); }

  /// Whether the cloud holds exactly what this computer holds, which is then noted. A failure counts as no.
  Task<bool> verifyRemoteCopy(PodcastAsset asset);

  /// The cloud has no such file.
  static bool isMissingRemote(std::exception_ptr failure);
  /// Throws std::logic_error for a working copy, which never leaves this computer.
  static PresignType presignType(PodcastAssetKind kind);

 private:
  class Download;
  struct Transfer {
    PodcastAsset asset;
    CancellationSource cancellation;
    std::shared_ptr<DownloadHandle> progress;
  };

  Task<> checkWanted(PodcastAsset asset);
  Task<> send(PodcastAsset asset, QString path, Cancellation cancellation);
  Task<std::unique_ptr<ByteStream>> startDownload(QString filename, std::shared_ptr<Transfer> transfer);
  Task<bool> isSameInCloud(PodcastAsset asset);
  void forget(const QString& filename, const std::shared_ptr<Transfer>& transfer);
  void cancelRunning() override;

  Setup setup_;
  AtomicLocalStorage files_;                                ///< Only to find them.
  std::map<QString, std::shared_ptr<Transfer>> transfers_;  ///< By file name, until the file is in place.
  QSet<QString> cancelledRecordings_;
};
