#pragma once

#include "app/attachments/avatars/contact_avatar_attachment_queue.h"
#include "app/attachments/multitrack/multitrack_attachment_queue.h"
#include "app/attachments/normalization/recording_attachment_sync_service.h"

/// The transfers of one account's files, each queue over its own part of them.
class AccountFileTransfers : public AccountTransfers,
                             public std::enable_shared_from_this<AccountFileTransfers> {
 public:
  /// What lives as long as the program.
  struct Services {
    std::shared_ptr<OrvoApiService> uploads;
    std::shared_ptr<LocalAudioNormalizer> normalizer;
    Clock& clock = SystemClock::instance();
    /// The files that an account's imports of earlier runs still send.
    std::function<QStringList(QString ownerId)> filesBeingImported = {};
  };
  /// For the orchestrator of the session: makes them for the account that is active then.
  static MakeAccountTransfers maker(Services services);

  Task<> start() override;
  Task<> stop() override;
  void cancelTransfers() override {
    multitrack_->cancelTransfers();
    avatars_->cancelTransfers();
    recordings_->cancelTransfers();
  }
  Task<> close() override;

  Task<> ensureSafeToWipe() override;
  Task<> beforeWipe() override { return multitrack_->beforeWipe(); }
  void forgetLocalState() override { recordingSync_->forgetAllLocalState(); }

  std::shared_ptr<PodcastAttachmentQueue> podcastQueue() const override { return recordings_; }
  std::shared_ptr<ContactAvatarAttachmentQueue> avatarQueue() const override { return avatars_; }
  std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue() const override { return multitrack_; }
  std::shared_ptr<RecordingAttachmentSyncService> recordingSync() const override { return recordingSync_; }

 private:
  AccountFileTransfers(const Services& services, PodcastAttachmentQueue::Setup setup);

  std::shared_ptr<MultitrackAttachmentQueue> multitrack_;
  std::shared_ptr<ContactAvatarAttachmentQueue> avatars_;
  std::shared_ptr<PodcastAttachmentQueue> recordings_;
  std::shared_ptr<RecordingAttachmentSyncService> recordingSync_;
};
