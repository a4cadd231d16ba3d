/*
 * Finds the local file of a recording's audio and swaps in a mix of the same length. Both public
 * ways in go through find(), which turns a missing upload or download into AudioNotHere with the
 * caller's own text. A replacement measures both files by their decoded length before anything is
 * handed to the queue.
 */
#include "app/services/multitrack/podcast_audio_service.h"

#include <QFileInfo>

#include "app/models/record_stamps.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/waiting/worker.h"

namespace {
/// The recording's words keep their places as long as its audio doesn't differ by more.
constexpr double kMostDifference = 1.0 / 48;
}  // namespace

Task<double> PodcastAudioService::decodedLength(QString path, QString recordingId, QString fileId) {
  EngineAudioNormalizer normalizer;
  // Named as the editor names it, which has made it already if the recording was ever opened here.
  if (co_await normalizer.needsNormalization(path))
    path = co_await normalizer.normalizeToWorkingCopy(path, recordingId + u'_' + fileId);
  const auto audio = co_await OrvoEditorHandle::probeAudioMetadata(path);
  if (!audio || !audio->durationSeconds) throw std::runtime_error("The audio's length can't be read");
  co_return *audio->durationSeconds;
}

Task<PodcastAudioService::Audio> PodcastAudioService::find(QString recordingId, Texts texts) const {
  const auto version = co_await versions_.getFirstForRecording(ownerId_, recordingId);
  if (!version || !version->audioKey) throw AudioNotHere(texts.notUploaded);
  const QString path = queue_->getLocalAudioFileFromKey(*version->audioKey, version->audioExt);
  // A stored key only says that the audio was uploaded; the file itself may not have been
  // downloaded yet.
  if (!co_await onWorker([path] { return QFileInfo::exists(path); })) throw AudioNotHere(texts.notHere);
  co_return {*version, path};
}

Task<QString> PodcastAudioService::localFile(QString recordingId) const {
  const Audio audio =
      co_await find(recordingId, {"Wait for the recording upload and processing to finish first.",
                                  "Download the recording audio first."});
  co_return audio.path;
}

Task<> PodcastAudioService::replace(QString recordingId, QString mixPath) const {
  // The coroutine works on a copy, so the service it was called on may be gone before it ends.
  const PodcastAudioService self = *this;
  const Audio audio = co_await self.find(
      recordingId, {"Wait for the recording upload and processing to finish before updating its audio.",
                    "Download the recording audio before updating it."});
  const PodcastAsset mix{newId(), self.ownerId_, recordingId, PodcastAssetKind::Audio, QStringLiteral("wav")};
  // The recording's present file is named by its base name and the mix by its new asset id, so
  // each gets a working copy of its own.
  const double now = co_await self.length_(audio.path, recordingId, QFileInfo(audio.path).completeBaseName());
  const double then = co_await self.length_(mixPath, recordingId, mix.id);
  // 1/48 s is about 0.0208 s: 60.00 s against 60.02 s passes, 60.03 s is refused.
  if (std::abs(now - then) > kMostDifference)
    throw std::runtime_error("The mix duration must match the recording audio. Track timing is locked.");
  co_await self.queue_->saveReplacementAudio(mix, mixPath,
                                             [version = audio.version, mix](auto& transaction, auto&) {
                                               OrvoRepository::replaceAudio(transaction, version, mix.id);
                                             });
}
