#pragma once

#include <optional>

#include "core/state/preferences.h"
#include "core/waiting/task.h"

/// Remembers which video of this computer a recording came from, for exports that go back to it. Nothing here
/// fails: what can't be read or kept is logged.
class VideoSourceStore {
 public:
  explicit VideoSourceStore(Preferences& preferences) : preferences_(preferences) {}

  void save(const QString& recordingId, const QString& videoPath);
  /// Nothing when the video is gone or its drive doesn't answer.
  Task<std::optional<QString>> resolve(QString recordingId) const;
  void clear(const QString& recordingId);

 private:
  Preferences& preferences_;
};
