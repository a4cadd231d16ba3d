#pragma once

#include "app/attachments/account_queue.h"
#include "app/attachments/recordings/podcast_remote_storage.h"

/// The pictures of an account's contacts: it uploads what is saved here and downloads what contacts refer to.
/// A picture lies at "attachments/<id>.jpg" below the account's folder.
class ContactAvatarAttachmentQueue : public AccountQueue<ContactAvatarAttachmentQueue> {
 public:
  struct Setup {
    std::shared_ptr<OrvoApiService> service;
    PodcastFilesRepository repository;
    QString storageRoot;
    Clock& clock = SystemClock::instance();
  };
  /// Not yet started.
  static std::shared_ptr<ContactAvatarAttachmentQueue> create(Setup setup);

  // ---- Pictures

  /// Queues a picture for upload that already lies in its place.
  Task<> saveFile(QString fileId);
  /// Deletes it here. Throws when the queue knows no such picture.
  Task<> deleteFile(QString fileId);
  /// Throws std::invalid_argument for an id that is no file name.
  QString getLocalFile(const QString& fileId) const { return storage_->path(assetOf(fileId).filename()); }

 private:
  friend AccountQueue;
  explicit ContactAvatarAttachmentQueue(Setup setup) : AccountQueue(setup.clock), setup_(std::move(setup)) {}
  void build();
  Task<> prepare();
  void watch();
  Task<> adoptLegacyRows();
  Task<> giveUpLostUploads();
  Task<QList<WantedAttachment>> wantedFiles();
  PodcastAsset assetOf(const QString& fileId) const {
    return {fileId, setup_.repository.ownerId(), std::nullopt, PodcastAssetKind::Avatar,
            QStringLiteral("jpg")};
  }

  Setup setup_;
  std::shared_ptr<PodcastRemoteStorage> remote_;
  std::shared_ptr<AtomicLocalStorage> storage_;
};
