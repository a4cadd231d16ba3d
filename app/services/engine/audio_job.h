#pragma once

#include "app/services/audio/local_audio_normalizer.h"
#include "core/values/new_id.h"
#include "core/waiting/cancellation.h"

/// Names one probe or conversion in the engine for as long as it lives:
///
///   const AudioJob job(cancellation);
///   co_await OrvoEditorHandle::normalizeAudioToWorkingWav(source, target, job.id());
class AudioJob {
 public:
  /// Throws Cancelled when it is too late to begin.
  explicit AudioJob(const Cancellation& cancellation = {});
  ~AudioJob() { forget(id_); }
  AudioJob(const AudioJob&) = delete;
  AudioJob& operator=(const AudioJob&) = delete;

  const QString& id() const { return id_; }

  // ---- Of any job. These answer at once and never fail; the engine ignores a job that it doesn't know.

  static std::optional<LocalAudioNormalizer::Progress> progress(const QString& id);
  static void cancel(const QString& id);
  static void forget(const QString& id);

 private:
  QString id_ = newId();
  Cancellation::Registration cancelling_;
};
