#pragma once

#include <QString>

/// What this computer holds of one recording.
struct PodcastLocalCopy {
  QString recordingId;
  bool enabled = false;  ///< Its files are wanted here.
  qint64 bytes = 0;
  qint64 filesNeeded = 0;
  qint64 filesLocal = 0;
  bool uploadPending = false;  ///< Changes or files that exist nowhere else yet.
  bool cleanupPending = false;
  bool downloadFailed = false;

  bool restoring() const { return enabled && filesLocal != filesNeeded && !downloadFailed; }

  bool operator==(const PodcastLocalCopy&) const = default;
};
