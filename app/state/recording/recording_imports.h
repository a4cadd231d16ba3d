#pragma once

#include "app/services/online/backend_maintenance.h"
#include "app/state/recording/import_notes.h"
#include "app/state/recording/recording_import.h"
#include "core/waiting/async_mutex.h"

/// Sees every import of one open account to its end: its file is uploaded, its row says that it failed, or it
/// is removed without a trace. That holds also when the row arrives late or the program ends in between.
/// Failures are logged and reported here; telling the user is left to the caller.
class RecordingImports : public std::enable_shared_from_this<RecordingImports> {
 public:
  struct Setup {
    RecordingImport::Setup each;
    std::shared_ptr<Database> database;
    QString ownerId;
    Preferences& preferences;
    BackendMaintenance& maintenance;
    /// Calls `import` for a file that an earlier run hadn't copied yet when it ended.
    std::function<void(QString recordingId, ImportNote note)> importAgain;
    /// It can only go on when its file is where it was.
    std::function<void(QString path)> waitsForFile;
  };
  explicit RecordingImports(Setup setup);

  /// Told whether there is a copy already: else the file must stay where it is.
  using Waiting = std::function<void(bool hasCopy)>;

  /// Ends when the back end has the file. Throws ImportRefused, Cancelled, or what it failed with. An empty
  /// folder id puts the recording in no folder. Without a title it is called like the file. With `onWaiting`
  /// it doesn't fail when the back end can't be asked for a recording, but calls it once, and waits.
  Task<> import(QString recordingId, ImportNote what, RecordingImport::Created onCreated,
                Waiting onWaiting = {});
  bool isRunning(const QString& recordingId) const { return running(recordingId) != nullptr; }
  /// Also true while it waits to go on.
  bool isUnderWay(const QString& recordingId) const {
    const auto note = notes_.of(recordingId);
    return isRunning(recordingId) || (note && note->isUnderWay());
  }

  /// The file that the user chose for an import which failed. Empty when it isn't known.
  QString fileOfFailed(const QString& recordingId) const;

  /// The recording's file will never arrive: its row says so, and its copy goes. Never fails.
  Task<> markUploadFailed(QString recordingId);
  /// Deletes a recording for good, and breaks its import off if that still runs. Throws when it can't.
  Task<> remove(QString recordingId);

  /// Goes on with what an earlier run left, once the back end and the account's files are there. To be called
  /// whenever either may have come.
  void resume();
  /// To be called whenever the account's recordings have changed.
  void recordingsChanged();

  enum class Ending { OfTheProgram, OfTheSession };
  /// Breaks the uploads off. They go on when the account is next opened.
  void close(Ending ending);

 private:
  /// An import counts as running while this lives.
  class Running;

  std::shared_ptr<RecordingImport> running(const QString& recordingId) const;
  std::shared_ptr<RecordingImport> make(const QString& recordingId, const ImportNote& what,
                                        RecordingImport::Created onCreated);
  Task<> created(QString recordingId, RecordingImport::Created onCreated);
  Task<> fail(std::shared_ptr<RecordingImport> import, QString path, std::exception_ptr failure);
  void noteOutcome(const QString& recordingId, ImportNote::Outcome outcome);

  /// Until the recording goes, or the user signs out.
  void rememberFile(const QString& recordingId, const QString& path);
  Task<> resumeAll(std::shared_ptr<RecordingFiles> files);
  Task<> resumeOne(QString recordingId, QString copy);

  /// `withoutNote` is done when there is none.
  Task<> applyNote(QString recordingId, std::optional<ImportNote> withoutNote = {});
  Task<> applyNoteInTurn(QString recordingId, std::optional<ImportNote> withoutNote);
  Task<> removeInTurn(QString recordingId);

  Setup setup_;
  ImportNotes notes_;
  QList<std::shared_ptr<RecordingImport>> running_;
  AsyncMutex rows_;      ///< What is written to recordings' rows.
  QStringList missing_;  ///< Files that the user was told to be waited for.
  bool isResumed_ = false;
  Clock::Timer nextResumption_;
  bool closed_ = false;
};
