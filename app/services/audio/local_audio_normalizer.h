#pragma once

#include <QString>
#include <optional>
#include <stdexcept>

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

/// Stands in where there is no engine: nothing can be made ready.
class NoAudioNormalizer : public LocalAudioNormalizer {
 public:
  Task<bool> needsWorkingCopy(QString, QString) override { throw missing(); }
  Task<QString> normalizeToWorkingCopy(QString, QString, QString) override { throw missing(); }
  std::optional<Progress> jobProgress(const QString&) override { return std::nullopt; }
  void cancelJob(const QString&) override {}
  void forgetJob(const QString&) override {}
  Task<> deleteWorkingCopiesForRecording(QString) override { co_return; }

 private:
  static std::runtime_error missing() {
    return std::runtime_error("Audio can't be made ready for the editor");
  }
};
