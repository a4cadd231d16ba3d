#pragma once

#include <QHash>
#include <QSet>

#include "bridge/records/project_records.h"
#include "core/waiting/task.h"

/// A saved file that isn't kept for good yet.
struct PendingSavedFile {
  SavedFile file;
  int attempts = 0;    ///< How often it couldn't be kept and nothing promised that the next time is better.
  bool isEdit = true;  ///< Else the engine wrote it when the recording was opened.
};
using PendingSavedFiles = QList<PendingSavedFile>;

/// What waits to be kept, by recording: in memory, and in a journal beside the account's files, so that it
/// survives the program. The journal of a recording is read when it is first asked for.
class SavedFilesJournal {
 public:
  /// "pending_saved_files_<recording>.json". Throws FileError for an id that can be no part of a name.
  static QString pathIn(const QString& folder, const QString& recordingId);
  /// The recordings that have a journal.
  static Task<QStringList> recordingsIn(QString folder);

  /// Throws FileError when the journal can't be read now; then `fresh` waits for the next time. A damaged one
  /// is set aside.
  Task<PendingSavedFiles> read(QString folder, QString recordingId, PendingSavedFiles fresh = {});
  /// Counts in memory at once, also when writing the journal throws.
  Task<> write(QString folder, QString recordingId, PendingSavedFiles files);
  /// Leaves files to whoever reads the journal next, if it is still there. Nothing stays in memory.
  Task<> leave(QString folder, QString recordingId, PendingSavedFiles files);
  /// What is in memory.
  PendingSavedFiles known(const QString& recordingId) const { return files_.value(recordingId); }

  /// Drops the recording's journal, and gives the paths of the files that were in it.
  Task<QStringList> remove(QString folder, QString recordingId);
  /// Forgets all recordings in memory. Their journals stay.
  void forget();

 private:
  QHash<QString, PendingSavedFiles> files_;
  QSet<QString> read_;
};
