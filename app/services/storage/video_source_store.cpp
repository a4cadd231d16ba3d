/*
 * Keeps one preference per recording, with the recording's id in its key, and gives the path back
 * only once isReachable has found the file.
 */
#include "app/services/storage/video_source_store.h"

#include "app/services/storage/account_storage.h"
#include "core/reports/logger.h"

namespace {
QString keyOf(const QString& recordingId) { return "video_source_path_" + recordingId; }
}  // namespace

void VideoSourceStore::save(const QString& recordingId, const QString& videoPath) {
  preferences_.setText(keyOf(recordingId), videoPath);
}

Task<std::optional<QString>> VideoSourceStore::resolve(QString recordingId) const {
  std::optional<QString> path;
  try {
    path = preferences_.text(keyOf(recordingId));
  } catch (const PreferenceError& error) {
    AppLogger::warning("Failed to read video source path", error);
  }
  // A failed read ends here like a missing entry. The preference stays when the file isn't
  // reachable, so a drive that returns later works again.
  if (!path || !co_await isReachable(*path)) co_return std::nullopt;
  co_return path;
}

void VideoSourceStore::clear(const QString& recordingId) { preferences_.remove(keyOf(recordingId)); }
