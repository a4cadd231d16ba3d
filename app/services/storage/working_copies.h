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
QString channelProbesIn(const QString& storageRoot);
/// Deletes what was found out so about files that aren't there any more as they were then.
Task<> deleteOldChannelProbes(QString storageRoot);
/// Deletes what was found out so about these files.
Task<> deleteChannelProbes(QString storageRoot, QStringList paths);

/// Deletes the files of a folder whose names begin with this id, and what is known of their channels. What
/// can't be deleted is logged as `what`, and stays for the next time.
Task<> deleteWorkingCopies(QString folder, QString id,
                           QString what = QStringLiteral("working copy artifact"));
