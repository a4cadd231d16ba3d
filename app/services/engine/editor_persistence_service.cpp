#include "app/services/engine/editor_persistence_service.h"

#include "core/logger.h"

Task<SaveResult> EditorPersistenceService::saveOrvoProj(OrvoEditorHandle handle) {
  if (!isCurrent()) co_return SaveResult();
  const auto files = co_await editor_.saveProjectForRecording(generation_.recordingId);
  if (!files)
    throw std::runtime_error("Project for " + generation_.recordingId.toStdString() +
                             " is no longer loaded (switched away?)");
  const auto projectFileId = co_await processSavedFiles(*files);
  if (!isCurrent()) co_return SaveResult();
  const auto commits = co_await handle.getCommits();
  co_return SaveResult{int(commits.size()), projectFileId};
}

Task<std::optional<QString>> EditorPersistenceService::saveProjectFiles() {
  if (!isCurrent()) co_return std::nullopt;
  const auto files = co_await editor_.saveProjectForRecording(generation_.recordingId);
  if (files) co_return co_await processSavedFiles(*files);
  AppLogger::warning("EditorPersistenceService: Skipped project-only save: engine no longer holds " +
                     generation_.recordingId);
  co_return std::nullopt;
}

Task<std::optional<QString>> EditorPersistenceService::processSavedFiles(QList<SavedFile> files) {
  co_await EditorSavedFilesWriter::processSavedFiles(files, generation_, account_, seen_);
  co_return isCurrent() ? EditorSavedFilesWriter::orvoprojUuidOf(files) : std::nullopt;
}

Task<> EditorPersistenceService::persistDetectorState(SavedFile file, SavedFilesGeneration generation) {
  const bool isOwn = generation.recordingId == generation_.recordingId;
  return EditorSavedFilesWriter::processSavedFiles({file}, generation, account_,
                                                   isOwn ? seen_ : EditorSavedFilesWriter::ProjectFileSeen());
}

Task<> EditorPersistenceService::restoreCommit(OrvoEditorHandle handle, quint64 targetCommitId,
                                               quint64 currentCommitId) {
  co_await handle.stopAudio();
  co_await handle.restoreCommit(targetCommitId, currentCommitId);
}
