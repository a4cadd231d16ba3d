/*
 * Runs music detection on freshly imported files, one at a time, and stores the result for the
 * first opening of the recording. Each run resolves the model, makes a working copy if the file
 * needs one, detects and saves. Afterwards it looks whether the staged file still exists and
 * clears copy and row if it doesn't. Failures are logged and end there.
 */
#include "app/services/engine/imports/early_music_detection_service.h"

#include "app/services/engine/engine_reports.h"
#include "app/services/engine/file_state.h"
#include "app/services/storage/app_paths.h"
#include "bridge/engine_functions.h"
#include "core/reports/logger.h"
#include "core/waiting/async_mutex.h"

Task<> EarlyMusicDetectionService::run(QString ownerId, QString recordingId, QString stagedFile) {
  // Static, so all instances of the service share one queue and no two detections run at once.
  static AsyncMutex queue(QStringLiteral("early-music-detect"));
  // The service and the strings are copied into the job, because it may start long after the
  // caller's object is gone.
  return queue.run([=, service = *this] { return inTurn(service, ownerId, recordingId, stagedFile); });
}

Task<> EarlyMusicDetectionService::inTurn(EarlyMusicDetectionService service, QString ownerId,
                                          QString recordingId, QString stagedFile) {
  const auto warn = [&](const std::exception& error) {
    AppLogger::warning("Early music detection failed for " + recordingId, redactedEngineText(error));
  };
  try {
    // The account is compared after this wait, since it may have changed during it or while the
    // job stood in the queue.
    const auto model = co_await service.editor_.resolveMusicDetectModelPath();
    // Working copies go to the account that is open.
    if (!model || AppPaths::activeAccountId() != ownerId) co_return;
    co_await service.detect(ownerId, recordingId, stagedFile, *model);
  } catch (const std::exception& error) {
    warn(error);
  }
  // A cancelled import has been cleared away before this made its copy and its row.
  try {
    // This also runs after a failed detection, which may have left a copy behind. If the file is
    // still there, the result is kept.
    if (co_await FileState::of(stagedFile)) co_return;
    co_await service.normalizer_.deleteWorkingCopiesForRecording(recordingId);
    co_await service.recordings_->deleteEarlyMusic(recordingId);
  } catch (const std::exception& error) {
    warn(error);
  }
}

Task<> EarlyMusicDetectionService::detect(QString ownerId, QString recordingId, QString stagedFile,
                                          QString model) {
  // The same copy that the recording's files get later: their key is the recording's id and the file's.
  QString audioPath = stagedFile;
  if (co_await normalizer_.needsWorkingCopy(stagedFile))
    audioPath = co_await normalizer_.normalizeToWorkingCopy(stagedFile, recordingId + u'_' + recordingId);
  const PrecomputedMusic music = co_await detectMusicForAudio(audioPath, model);
  QList<EarlyMusicRange> ranges;
  for (const MusicRange& range : music.ranges) ranges.append({range.start, range.end, range.confidence});
  // The path stored is that of the file the engine heard, perhaps the working copy. toEngine
  // compares it later.
  co_await recordings_->saveEarlyMusic(
      EarlyMusicDetection::create(recordingId, ownerId, music.detectorVersion, audioPath, ranges));
}

std::optional<PrecomputedMusic> EarlyMusicDetectionService::toEngine(
    const std::optional<EarlyMusicDetection>& detection, const QString& audioPath) {
  // Ranges are positions in one particular file, so a different path makes them worthless and the
  // engine gets nothing.
  if (!detection || detection->audioPath != audioPath) return std::nullopt;
  PrecomputedMusic music{.detectorVersion = detection->detectorVersion};
  for (const EarlyMusicRange& range : detection->ranges)
    music.ranges.append({range.start, range.end, range.confidence});
  return music;
}
