/*
 * Ties an engine audio job to a Cancellation and turns exceptions from the bridge into log
 * entries, so that reading progress, cancelling and forgetting return normally when the engine
 * call throws.
 */
#include "app/services/engine/audio_job.h"

#include "bridge/handles/orvo_editor_handle.h"
#include "core/reports/logger.h"

AudioJob::AudioJob(const Cancellation& cancellation) {
  cancellation.throwIfCancelled();
  // The callback holds its own copy of the id and needs nothing else of the object. The check
  // above comes first, so work cancelled beforehand throws before anything is registered.
  cancelling_ = cancellation.onCancel([id = id_] { cancel(id); });
}

std::optional<LocalAudioNormalizer::Progress> AudioJob::progress(const QString& id) {
  try {
    if (const auto progress = OrvoEditorHandle::audioJobProgress(id))
      return {{qint64(progress->framesDone), qint64(progress->framesTotal)}};
  } catch (const std::exception& error) {
    AppLogger::warning("AudioJob: Failed to read audio job progress " + id, error);
  }
  return std::nullopt;
}

void AudioJob::cancel(const QString& id) {
  try {
    OrvoEditorHandle::cancelAudioJob(id);
  } catch (const std::exception& error) {
    AppLogger::warning("AudioJob: Failed to cancel audio job " + id, error);
  }
}

void AudioJob::forget(const QString& id) {
  try {
    OrvoEditorHandle::forgetAudioJob(id);
  } catch (const std::exception& error) {
    AppLogger::warning("AudioJob: Failed to forget audio job " + id, error);
  }
}
