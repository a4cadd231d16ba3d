#pragma once

#include "app/attachments/transfers/download_failure_reporter.h"
#include "app/attachments/upload_backoff_registry.h"
#include "app/repositories/files/podcast_files_repository.h"

/// What becomes of a recording's file whose transfer failed. An upload is never given up. A download is
/// reported and tried again; while the cloud lacks its file, all of its recording's downloads are held back.
class PodcastTransferPolicy : public AttachmentPolicy,
                              public std::enable_shared_from_this<PodcastTransferPolicy> {
 public:
  struct Setup {
    PodcastFilesRepository repository;
    std::shared_ptr<UploadBackoffRegistry> backoff;
    /// A file, of this recording if it has one, found no room.
    std::function<void(std::optional<QString> recordingId)> diskFull;
    /// Downloads that were held back may be tried again.
    std::function<void()> released;
    Clock& clock;
  };
  explicit PodcastTransferPolicy(Setup setup) : setup_(std::move(setup)) {}

  Task<AfterFailure> uploadFailed(Attachment attachment, std::exception_ptr failure) override;
  Task<AfterFailure> downloadFailed(Attachment attachment, std::exception_ptr failure) override;
  Task<AfterFailure> deletionFailed(Attachment, std::exception_ptr) override {
    co_return AfterFailure::Retry;
  }

  /// Releases the downloads whose time has come, and each of the others when it does.
  Task<> releaseHeldDownloads();
  /// Nothing is released any more.
  void close();

 private:
  Task<> scheduleMissedRetry();

  Setup setup_;
  DownloadFailureReporter failures_{QStringLiteral("podcast")};
  Clock::Timer missedRetry_;
  bool closed_ = false;
};
