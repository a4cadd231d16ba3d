#pragma once

#include <QString>

#include "core/waiting/task.h"

// Working copies are a recording's audio in the editor's own format. Their names begin with the recording's
// id, and they can always be made again.

/// An id as it stands in their names: "_" for everything but letters, digits, "_" and "-".
QString sanitiseIdForFilename(QString id);

inline QString workingCopiesIn(const QString& storageRoot) { return storageRoot + "/audio_working_copies"; }

/// The name under which it is kept how many of a file's channels carry sound. Another state of the file has
/// another name.
QString channelProbeName(const QString& path, qint64 bytes, qint64 modifiedAt);
inline QString channelProbesIn(const QString& storageRoot) {
  return workingCopiesIn(storageRoot) + "/channel_probes";
}
/// Deletes what was found out so about files that aren't there any more as they were then.
Task<> deleteOldChannelProbes(QString storageRoot);

/// Deletes the files of a folder whose names begin with this id. What can't be deleted is logged as `what`,
/// and stays for the next time.
Task<> deleteWorkingCopies(QString folder, QString id,
                           QString what = QStringLiteral("working copy artifact"));
