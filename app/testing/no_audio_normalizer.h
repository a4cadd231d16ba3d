/*
 * Fails each request for a working copy with one fixed error, and treats progress, cancelling and
 * clean-up as having nothing to do.
 */
#pragma once

#include "app/services/audio/local_audio_normalizer.h"

/// Stands in where there is no engine: nothing can be made ready.
class NoAudioNormalizer : public LocalAudioNormalizer {
 public:
  // Not a coroutine: the error leaves the call itself, before there is a task to await.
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
