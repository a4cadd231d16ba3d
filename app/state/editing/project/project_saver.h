#pragma once

#include <QSet>

#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/state/editing/edit_controller.h"
#include "app/state/editing/project/sync_dependencies.h"

/// Saves the project: 10 s after the last change, but no change waits longer than a minute. A save that fails
/// is tried again in 10 s, and the user is told, at most every 30 s.
///
/// Several saves run one after another. A change that comes while one runs is saved by the next.
class ProjectSaver : public EditController {
 public:
  ProjectSaver(EditSession& session, const SyncDependencies& sync);

  bool hasUnsavedChanges() const { return changes_ != savedChanges_; }
  /// Whether there are unsaved changes, for who shows it.
  Observable<bool>& unsaved() { return isUnsaved_; }
  /// Saves now, if the engine has anything unsaved, and again when `rest` has ended. Throws when that fails.
  /// Of a recording that is being closed it waits for the last save.
  Task<> save(std::function<Task<>()> rest = {});
  /// Saves before an export or a command of the assistant, also when nothing has changed. Throws "Project is
  /// not ready to save" or "Could not save project drafts for export".
  Task<> saveDraftsForExport();
  /// Records what the engine wrote by itself when it imported the recording. A failure is told and tried
  /// again.
  Task<> keep(QList<SavedFile> files);
  /// Records what the detectors found, also of a recording that was open before: `generation` is its. Never
  /// fails.
  Task<> keepDetectorResult(DetectorRunResult result, std::optional<SavedFilesGeneration> generation = {});

  /// Somebody else's version of the edit takes over: nothing of this one is saved any more.
  void abandonUnsavedChanges();
  bool isAbandoned() const { return isAbandoned_; }
  /// Whether a project file that the recording's row names was written elsewhere. Not for an empty id. What
  /// earlier editing states of this run wrote is no stranger's.
  bool isForeignOrvoprojFileId(const QString& fileId) const {
    return !fileId.isEmpty() && !ownFiles().contains(fileId);
  }
  void rememberOwnOrvoprojFileId(const QString& fileId) { ownFiles().insert(fileId); }
  /// The recording's title, for the question that a failed save leads to when the program ends.
  void setTitle(const QString& title) { title_ = title; }
  const QString& title() const { return title_; }

  /// Belongs to this editing state: stale once the recording was reset, deleted or its account signed out.
  const SavedFilesGeneration& generation() const { return generation_; }

  /// The last save. Taken in at once, so that whoever opens another recording next waits for it, and for
  /// `rest`. Throws when something is lost.
  Task<> saveAndClose(std::function<Task<>()> rest);
  /// Ends when no closed editing state of the recording saves any more: only then do its rows name its newest
  /// project.
  static Task<> settled(QString recordingId);
  /// To be called before this recording is opened, which ends what the engine holds of another one: waits for
  /// the others' last saves, and tries one that failed again. Throws while the disk is too full for that.
  Task<> saveOthers();
  /// Tells of a save that failed, and of a full disk as its cause.
  static void tellUnsaved(const QString& text, const std::exception& failure);

 private:
  static QSet<QString>& ownFiles();
  /// The recording whose last save failed, if the engine still has it.
  static Task<> saveLeft(OrvoEditorService& editor);
  /// `ForExport` saves like `IfDirty`, but fails when the engine holds another recording.
  enum class Save { IfDirty, ForExport, Always };
  Task<> writeAll(std::function<Task<>()> rest);
  Task<> write(Save which, std::function<Task<>()> before = {});
  Task<> writeOnce(Save which, std::function<Task<>()> before);
  Task<> noteText();
  Task<> process(QList<SavedFile> files, SavedFilesGeneration generation, bool areEdits);
  void projectChanged();
  void saveIn(Milliseconds delay);
  Task<> saveByTimer();
  void saveFailed(const std::exception& failure);

  const SyncDependencies& sync_;
  const SavedFilesGeneration generation_;
  QString title_;
  bool isAbandoned_ = false;

  quint64 changes_ = 0, savedChanges_ = 0;
  Observable<bool> isUnsaved_;
  Clock::Timer timer_;
  std::optional<qint64> unsavedSince_, savedAt_, toldAt_;
  std::optional<SharedResult<>> lastSave_;
  TranscriptSnapshot notedText_;
  Subscription unsaved_;
};
