#pragma once

#include "app/attachments/normalization/recording_attachment_sync_snapshot.h"
#include "app/attachments/normalization/recording_normalizations.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"

/// Tells whether a recording can be opened, and sees to it: files that vanished are downloaded again, and
/// once all are here, their audio is made ready for the editor. One lives with an open account's database.
class RecordingAttachmentSyncService : public std::enable_shared_from_this<RecordingAttachmentSyncService> {
 public:
  using Listener = std::function<void(const RecordingAttachmentSyncSnapshot&)>;

  struct Setup {
    PodcastFilesRepository repository;
    std::shared_ptr<AtomicLocalStorage> storage;
    std::shared_ptr<LocalAudioNormalizer> normalizer;
    Clock& clock = SystemClock::instance();
  };
  explicit RecordingAttachmentSyncService(Setup setup);

  /// A snapshot soon, and another one after everything that can change it.
  [[nodiscard]] Subscription watch(QString recordingId, Listener listener, WatchFailed failed = {});
  /// Also begins what the recording lacks.
  Task<RecordingAttachmentSyncSnapshot> getSnapshot(QString recordingId);

  /// Ends when the files that are here now are ready to be opened, or couldn't be made so.
  Task<> settled(QString recordingId);

  /// The file that the engine opens in place of this audio file. Throws while it isn't ready ("still
  /// syncing").
  Task<QString> resolveWorkingAudioPath(QString audioFileId, QString recordingId);
  bool hasWorkingCopy(const QString& recordingId, const QString& audioFileId) const {
    return !normalizations_->workingCopy(recordingId, audioFileId).isEmpty();
  }

  /// Gives audio that couldn't be made ready new tries.
  void retryNormalization(const QString& recordingId) { normalizations_->retry(recordingId); }
  /// Forgets what was made ready, also on the disk. It is made again.
  Task<> resetForRecording(QString recordingId) { return normalizations_->reset(std::move(recordingId)); }
  /// Runs a step while nothing of the recording is made ready.
  Task<> withRecordingParked(QString recordingId, std::function<Task<>()> step) {
    return normalizations_->parkFor(std::move(recordingId), std::move(step));
  }
  /// The account's local files were wiped. Nothing is made ready until someone watches again.
  void forgetAllLocalState() { normalizations_->forgetAll(); }

 private:
  class Watch;

  Setup setup_;
  std::shared_ptr<RecordingNormalizations> normalizations_;
};
