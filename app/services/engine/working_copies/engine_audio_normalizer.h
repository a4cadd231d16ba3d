#pragma once

#include "app/services/audio/local_audio_normalizer.h"
#include "app/services/engine/working_copies/channel_layout_verdict.h"

/// Lets the engine make working copies: 48 kHz stereo WAV of 24 bits. They lie in the account's folder for
/// them and are named after the caller's key and the source's size and time, so that a changed source gets a
/// new one. It has no state of its own: every instance is as good as another.
class EngineAudioNormalizer : public LocalAudioNormalizer {
 public:
  /// Whether the file has another form, or can't be read.
  Task<bool> needsNormalization(QString file);
  /// Whether the file has another form, can't be read, or has a silent channel.
  Task<bool> needsWorkingCopy(QString file, QString jobId = {}) override;
  /// Older copies of the same key go, except while the editor has the recording open, whose id the key begins
  /// with. Who asks for a copy that is being made waits for it, and sees its progress as his own. Throws when
  /// the engine can't make it; then there is none.
  Task<QString> normalizeToWorkingCopy(QString file, QString key, QString jobId = {}) override;
  Task<> deleteWorkingCopiesForRecording(QString recordingId) override;

  // ---- Running jobs. These answer at once and never fail.

  std::optional<Progress> jobProgress(const QString& jobId) override;
  /// Also one that the engine hasn't begun yet.
  void cancelJob(const QString& jobId) override;
  void forgetJob(const QString& jobId) override;
};
