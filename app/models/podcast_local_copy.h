#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

/// What this computer holds of one recording.
struct PodcastLocalCopy {
  Q_GADGET
  QML_VALUE_TYPE(podcastLocalCopy)
  Q_PROPERTY(bool enabled MEMBER enabled)
  Q_PROPERTY(bool isComplete READ isComplete)
  Q_PROPERTY(bool downloadFailed MEMBER downloadFailed)
  Q_PROPERTY(bool restoring READ restoring)

 public:
  QString recordingId;
  bool enabled = false;  ///< Its files are wanted here.
  qint64 bytes = 0;
  qint64 filesNeeded = 0;
  qint64 filesLocal = 0;
  bool uploadPending = false;  ///< Changes or files that exist nowhere else yet.
  bool cleanupPending = false;
  bool downloadFailed = false;

  bool restoring() const { return enabled && filesLocal != filesNeeded && !downloadFailed; }
  bool isComplete() const { return enabled && filesLocal == filesNeeded; }
  /// There is something that could be removed.
  bool isPresent() const { return enabled || bytes > 0 || cleanupPending; }

  bool operator==(const PodcastLocalCopy&) const = default;
};
