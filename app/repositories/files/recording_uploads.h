#pragma once

#include "app/repositories/files/podcast_files_repository.h"

/// Whether all that was made here of one recording has reached the back end.
class RecordingUploads {
 public:
  RecordingUploads(PodcastFilesRepository files, QString recordingId)
      : files_(std::move(files)), recordingId_(std::move(recordingId)) {}

  /// Neither a change of the account nor a file of the recording waits. Usage events don't count.
  Task<bool> areDone() const;
  /// Says that `areDone` may answer differently.
  WatchQuery watch(std::function<void()> changed) const;

 private:
  PodcastFilesRepository files_;
  QString recordingId_;
};
