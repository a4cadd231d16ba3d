#pragma once

#include <QString>
#include <optional>

#include "core/waiting/task.h"

/// Makes audio files ready for the editor: a working copy in the one format that the engine edits in. Jobs
/// are named by their caller, so that it can follow and cancel them.
class LocalAudioNormalizer {
 public:
  struct Progress {
    qint64 framesDone = 0;
    qint64 framesTotal = 0;
  };

  virtual ~LocalAudioNormalizer() = default;
  virtual Task<bool> needsWorkingCopy(QString file, QString jobId) = 0;
  /// Writes the working copy, or finds the one there is. Returns its path.
  virtual Task<QString> normalizeToWorkingCopy(QString file, QString id, QString jobId) = 0;
  virtual std::optional<Progress> jobProgress(const QString& jobId) = 0;
  virtual void cancelJob(const QString& jobId) = 0;
  virtual void forgetJob(const QString& jobId) = 0;
  virtual Task<> deleteWorkingCopiesForRecording(QString recordingId) = 0;
};
