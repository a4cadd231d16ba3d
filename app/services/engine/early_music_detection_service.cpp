/*
 * Looks for music in a staged recording and stores the result, so that toEngine can later hand it
 * over for the same audio file. A run resolves the detector's model, makes a working copy if the
 * file needs one, detects and saves. Failures are logged and not passed on to the caller.
 */
#include "app/services/engine/early_music_detection_service.h"

#include "app/services/engine/engine_reports.h"
#include "bridge/engine_functions.h"
#include "core/async_mutex.h"
#include "core/logger.h"

Task<> EarlyMusicDetectionService::run(QString ownerId, QString recordingId, QString stagedFile) {
  // Static, so all instances share one queue for their runs.
  static AsyncMutex queue(QStringLiteral("early-music-detect"));
  // The repository and the normalizer are captured by copy, but the editor only by address: it
  // must outlive the run.
  return queue.run([=, recordings = recordings_, normalizer = normalizer_, editor = &editor_] {
    return detect(recordings, normalizer, *editor, ownerId, recordingId, stagedFile);
  });
}

Task<> EarlyMusicDetectionService::detect(std::shared_ptr<RecordingRepository> recordings,
                                          EngineAudioNormalizer normalizer, OrvoEditorService& editor,
                                          QString ownerId, QString recordingId, QString stagedFile) {
  try {
    const auto model = co_await editor.resolveMusicDetectModelPath();
    // Without a model nothing is saved, which differs from a detection that found no music: that
    // one is saved with an empty list of ranges.
    if (!model) co_return;
    // The same copy that the recording's files get later: their key is the recording's id and the file's.
    QString audioPath = stagedFile;
    if (co_await normalizer.needsWorkingCopy(stagedFile))
      audioPath = co_await normalizer.normalizeToWorkingCopy(stagedFile, recordingId + u'_' + recordingId);
    const PrecomputedMusic music = co_await detectMusicForAudio(audioPath, *model);
    QList<EarlyMusicRange> ranges;
    for (const MusicRange& range : music.ranges) ranges.append({range.start, range.end, range.confidence});
    co_await recordings->saveEarlyMusic(
        EarlyMusicDetection::create(recordingId, ownerId, music.detectorVersion, audioPath, ranges));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Early music detection failed for ") + recordingId,
                       redactedEngineText(QString::fromUtf8(error.what())));
  }
}

std::optional<PrecomputedMusic> EarlyMusicDetectionService::toEngine(
    const std::optional<EarlyMusicDetection>& detection, const QString& audioPath) {
  // The ranges belong to one exact file. The name of a working copy holds the size and time of its
  // source, so a changed source gives another path and the old result is not used.
  if (!detection || detection->audioPath != audioPath) return std::nullopt;
  PrecomputedMusic music{.detectorVersion = detection->detectorVersion};
  for (const EarlyMusicRange& range : detection->ranges)
    music.ranges.append({range.start, range.end, range.confidence});
  return music;
}
