#pragma once

#include <QHash>
#include <QString>

#include "core/waiting/task.h"

/// What the library of recordings asks of the open account's files.
class RecordingFiles {
 public:
  virtual ~RecordingFiles() = default;

  /// Where the editor's files of recordings lie.
  virtual QString storageDirectory() const = 0;

  // ---- Imports. A recording's audio bears the recording's own id.

  /// Keeps a copy of the imported file, so that it is never downloaded.
  virtual Task<> stageImport(QString recordingId, QString source, QString extension) = 0;
  virtual QString stagedImportFile(const QString& recordingId, const QString& extension) const = 0;
  /// The back end has the file, too.
  virtual Task<> importUploaded(QString recordingId) = 0;
  /// The back end will never have it: drops the copy.
  virtual Task<> importFailed(QString recordingId) = 0;
  /// The copies whose recordings the back end doesn't have yet, by recording, also from earlier runs of the
  /// program.
  virtual Task<QHash<QString, QString>> unfinishedImports() = 0;

  // ---- The whole recording

  virtual Task<> permanentlyDeleteRecording(QString recordingId) = 0;
  /// Forgets the audio that was made ready for the editor. It is made again.
  virtual Task<> resetWorkingCopies(QString recordingId) = 0;
};
