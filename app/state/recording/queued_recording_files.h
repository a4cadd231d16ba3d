/*
 * Passes each call for a recording's files straight on to one of two shared services. The
 * attachment queue answers for the storage folder, imports and permanent deletion, while the sync
 * service only resets working copies. The class keeps no state besides its share in the two, so
 * both live at least as long as it does.
 */
#pragma once

#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/state/recording/recording_files.h"

/// The files of recordings that an account's attachment queue looks after.
class QueuedRecordingFiles : public RecordingFiles {
 public:
  // Both pointers are used without a check, so neither may be null.
  QueuedRecordingFiles(std::shared_ptr<PodcastAttachmentQueue> queue,
                       std::shared_ptr<RecordingAttachmentSyncService> sync)
      : queue_(std::move(queue)), sync_(std::move(sync)) {}

  QString storageDirectory() const override { return queue_->getStorageDirectory(); }
  Task<> stageImport(QString recordingId, QString source, QString extension) override {
    return queue_->stageImport(recordingId, source, extension);
  }
  QString stagedImportFile(const QString& recordingId, const QString& extension) const override {
    return queue_->stagedImportFile(recordingId, extension);
  }
  Task<> importUploaded(QString recordingId) override { return queue_->importUploaded(recordingId); }
  Task<> importFailed(QString recordingId) override { return queue_->importFailed(recordingId); }
  Task<QHash<QString, QString>> unfinishedImports() override { return queue_->unfinishedImports(); }
  Task<> permanentlyDeleteRecording(QString recordingId) override {
    return queue_->permanentlyDeleteRecording(recordingId);
  }
  Task<> resetWorkingCopies(QString recordingId) override { return sync_->resetForRecording(recordingId); }

 private:
  std::shared_ptr<PodcastAttachmentQueue> queue_;
  std::shared_ptr<RecordingAttachmentSyncService> sync_;
};
