#pragma once

#include "app/services/engine/editor_saved_files_writer.h"
#include "app/services/engine/orvo_editor_service.h"

struct SaveResult {
  int commitCount = 0;  ///< Versions of the edit that the project holds.
  std::optional<QString> projectFileId;
  bool operator==(const SaveResult&) const = default;
};

/// Saves the recording that an editing state works on. Once the recording was reset or deleted it saves
/// nothing more, and says so with an empty result. What the engine or the writer throws passes through.
/// A save that has begun outlives the service.
class EditorPersistenceService {
 public:
  /// `seen` hears the id of every project file before it is recorded.
  EditorPersistenceService(const QString& recordingId, SavedFilesAccount account,
                           EditorSavedFilesWriter::ProjectFileSeen seen = {},
                           OrvoEditorService& editor = OrvoEditorService::instance())
      : generation_(SavedFilesGeneration::capture(recordingId)),
        account_(std::move(account)),
        seen_(std::move(seen)),
        editor_(editor) {}

  const SavedFilesGeneration& generation() const { return generation_; }

  /// Throws when the engine has another recording open.
  Task<SaveResult> saveOrvoProj(OrvoEditorHandle handle);
  /// The project file's id. Nothing when the engine has another recording open.
  Task<std::optional<QString>> saveProjectFiles();
  /// The same for files that the engine has saved already, for example at an import.
  Task<std::optional<QString>> processSavedFilesFromImport(QList<SavedFile> files);
  /// What the detectors found, also of a recording that was open before: `generation` is its.
  Task<> persistDetectorState(SavedFile file, SavedFilesGeneration generation);

  /// Stops playback first.
  static Task<> restoreCommit(OrvoEditorHandle handle, quint64 targetCommitId, quint64 currentCommitId);

 private:
  bool isCurrent() const { return generation_.isCurrentFor(generation_.recordingId); }

  SavedFilesGeneration generation_;
  SavedFilesAccount account_;
  EditorSavedFilesWriter::ProjectFileSeen seen_;
  OrvoEditorService& editor_;
};
