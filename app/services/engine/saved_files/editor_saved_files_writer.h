#pragma once

#include <functional>
#include <stdexcept>

#include "app/models/podcast_asset.h"
#include "app/services/engine/saved_files/pending_saved_files.h"
#include "app/services/engine/saved_files/saved_files_generation.h"
#include "core/state/event_stream.h"
#include "core/waiting/keyed_mutex.h"
#include "sync/database.h"

/// Not everything that the engine saved could be kept: what is left waits in the journal, and is tried again
/// with the next save.
struct SavedFileProcessingException : std::runtime_error {
  SavedFileProcessingException(const QString& recordingId, qsizetype count, bool projectPointersHeldBack,
                               bool isProjectGone);

  QString recordingId;
  qsizetype count;
  /// The recording still names its earlier project: the new one needs sound that isn't kept yet.
  bool projectPointersHeldBack;
  /// A file of the project vanished before it was kept. No waiting helps: the engine has to write it anew,
  /// also when nothing has changed since.
  bool isProjectGone;
};

/// Where an account's files are kept.
struct SavedFilesAccount {
  QString ownerId;
  /// Queues a file for upload that already lies in its place, and runs `record` in the same transaction. None
  /// while the account's files aren't looked after: everything waits.
  std::function<Task<>(PodcastAsset asset, qint64 bytes, std::function<void(Transaction&)> record)> queueFile;
};

/// Keeps what the engine saved of a project: every file is queued for upload and gets its place in the
/// account's rows. A project is recorded only when all its sound is. What fails waits in a journal and is
/// tried again when the recording is next saved; it is given up at the third try that nothing could have
/// helped.
///
/// Work on one recording runs in the order of the calls. Work with a generation that is stale does nothing,
/// and work that becomes stale ends without a failure.
class EditorSavedFilesWriter {
 public:
  using ProjectFileSeen = std::function<void(QString fileId)>;

  /// Also with no new files, while `hasPending`. `seen` hears every project file's id before it is recorded.
  /// Not `areEdits`: the engine wrote them when it opened the recording.
  /// Throws SavedFileProcessingException when something is left, and FileError before anything has happened.
  static Task<> processSavedFiles(QList<SavedFile> files, SavedFilesGeneration generation,
                                  SavedFilesAccount account, ProjectFileSeen seen = {}, bool areEdits = true);
  /// Keeps what waits since an earlier run, of every recording. Until then none may be opened: its row names
  /// an earlier project, and saving that one anew would replace what waits.
  static Task<> keepWhatWaits(SavedFilesAccount account);
  static std::optional<QString> orvoprojUuidOf(const QList<SavedFile>& files);

  static Task<bool> hasPending(QString recordingId);
  /// Without the files that wait since an earlier run.
  static bool hasPendingOrSaving(const QString& recordingId);
  /// The recording is reset or deleted: drops its waiting files and deletes them.
  static Task<> clearPendingForRecording(QString recordingId);
  /// The account is closed. Its waiting files are found again when it is next opened.
  static void clearAllPending();
  /// A recording of which a file was given up.
  static EventStream<QString>& fileLost();

 private:
  struct Save;
  struct Refusal;

  static Task<> process(PendingSavedFiles fresh, Save save, ProjectFileSeen seen);
  static Task<> keepAll(Save& save);
  static Task<> retry(Save& save, PendingSavedFile pending);
  /// Nothing when the file is kept.
  static Task<std::optional<Refusal>> tryToKeep(Save& save, PendingSavedFile pending);
  static Task<> keep(Save& save, PendingSavedFile pending);
  static Task<bool> hasPendingLocked(QString recordingId);
  static Task<> clearLocked(QString recordingId);
};
