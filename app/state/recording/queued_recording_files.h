#pragma once

#include "app/attachments/podcast_attachment_queue.h"
#include "app/services/engine/engine_audio_normalizer.h"
#include "app/state/recording/recording_files.h"

/// The files of recordings that an account's attachment queue looks after.
class QueuedRecordingFiles : public RecordingFiles {
 public:
  explicit QueuedRecordingFiles(std::shared_ptr<PodcastAttachmentQueue> queue) : queue_(std::move(queue)) {}

  QString storageDirectory() const override { return queue_->getStorageDirectory(); }
  Task<> stageImport(QString recordingId, QString source, QString extension) override {
    return queue_->stageImport(recordingId, source, extension);
  }
  QString stagedImportFile(const QString& recordingId, const QString& extension) const override {
    return queue_->stagedImportFile(recordingId, extension);
  }
  Task<> importUploaded(QString recordingId) override { return queue_->importUploaded(recordingId); }
  Task<> importFailed(QString recordingId) override { return queue_->importFailed(recordingId); }
  Task<> permanentlyDeleteRecording(QString recordingId) override {
    return queue_->permanentlyDeleteRecording(recordingId);
  }
  Task<> resetWorkingCopies(QString recordingId) override {
    co_await EngineAudioNormalizer().deleteWorkingCopiesForRecording(recordingId);
  }

 private:
  std::shared_ptr<PodcastAttachmentQueue> queue_;
};
