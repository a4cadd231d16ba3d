#pragma once

#include "app/attachments/atomic_local_storage.h"
#include "app/attachments/cloud_storage.h"
#include "app/attachments/transfers/download_failure_reporter.h"
#include "app/attachments/transfers/download_tracker.h"
#include "app/attachments/transfers/orvo_api_service.h"
#include "app/attachments/upload_backoff_registry.h"
#include "app/repositories/multitrack_repository.h"

/// Whose a stored file of a preparation is, and how long: what the queue's row keeps of it.
struct PreparationFileOwner {
  QString ownerId;
  QString preparationId;
  qint64 bytes = 0;

  QString metadata() const;
  /// Throws JsonError.
  static PreparationFileOwner fromMetadata(const QString& metadata);
};

/// The files of preparations in the cloud. Only what the user asked for is downloaded.
class PreparationRemote : public CloudStorage, public std::enable_shared_from_this<PreparationRemote> {
 public:
  struct Setup {
    std::shared_ptr<OrvoApiService> service;
    MultitrackRepository repository;
    std::shared_ptr<AtomicLocalStorage> storage;
    std::shared_ptr<DownloadTracker> downloads;
    std::shared_ptr<UploadBackoffRegistry> backoff;
    Clock& clock = SystemClock::instance();
  };
  explicit PreparationRemote(Setup setup) : CloudStorage(setup.clock), setup_(std::move(setup)) {}

  Task<> uploadFile(Attachment attachment) override;
  Task<std::unique_ptr<ByteStream>> downloadFile(Attachment attachment) override;

 private:
  class Download;
  /// Throws Cancelled unless the transfer may begin now.
  PreparationFileOwner begin(const Attachment& attachment);
  Task<> throwUnlessRequested(QString fileId, QString preparationId);
  void cancelRunning() override { running_.cancel(); }

  Setup setup_;
  CancellationSource running_;  ///< Of the one transfer that its queue runs at a time.
};

/// No failure gives a file up: its row stays queued, and it is tried less and less often.
class PreparationTransferPolicy : public AttachmentPolicy {
 public:
  explicit PreparationTransferPolicy(std::shared_ptr<UploadBackoffRegistry> backoff)
      : backoff_(std::move(backoff)) {}

  Task<AfterFailure> uploadFailed(Attachment attachment, std::exception_ptr failure) override {
    co_return backoff_->deferAfter(attachment.id, failure);
  }
  Task<AfterFailure> downloadFailed(Attachment attachment, std::exception_ptr failure) override;
  Task<AfterFailure> deletionFailed(Attachment, std::exception_ptr) override {
    co_return AfterFailure::LeaveUnchanged;
  }

 private:
  std::shared_ptr<UploadBackoffRegistry> backoff_;
  DownloadFailureReporter failures_{QStringLiteral("multitrack")};
};
