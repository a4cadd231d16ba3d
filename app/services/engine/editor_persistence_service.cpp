/*
 * Has the engine save the open project and passes the saved files to EditorSavedFilesWriter under
 * the generation captured at construction. That generation is checked again after waiting, because
 * the recording may be cleared meanwhile; the outcome is then empty.
 */
#include "app/services/engine/editor_persistence_service.h"

#include "core/reports/logger.h"

Task<SaveResult> EditorPersistenceService::saveOrvoProj(OrvoEditorHandle handle) {
  // The copy lives in the coroutine's frame. After the first co_await only the copy is used, as
  // the service may be gone by then.
  EditorPersistenceService self = *this;
  const QString recordingId = generation_.recordingId;
  if (!isCurrent()) co_return SaveResult();
  const auto files = co_await editor_.saveProjectForRecording(recordingId);
  // No files is an error only while the recording is still current. If it was cleared during the
  // save, the check further down returns an empty result instead.
  if (!files && self.isCurrent())
    throw std::runtime_error("Project for " + recordingId.toStdString() +
                             " is no longer loaded (switched away?)");
  const auto projectFileId = co_await self.processSavedFilesFromImport(files.value_or(QList<SavedFile>()));
  if (!self.isCurrent()) co_return SaveResult();
  const auto commits = co_await handle.getCommits();
  co_return SaveResult{int(commits.size()), projectFileId};
}

Task<std::optional<QString>> EditorPersistenceService::saveProjectFiles() {
  EditorPersistenceService self = *this;
  const QString recordingId = generation_.recordingId;
  if (!isCurrent()) co_return std::nullopt;
  const auto files = co_await editor_.saveProjectForRecording(recordingId);
  if (files) co_return co_await self.processSavedFilesFromImport(*files);
  // Unlike saveOrvoProj, this takes another open recording as a normal case: it logs and returns
  // nothing.
  AppLogger::warning("EditorPersistenceService: Skipped project-only save: engine no longer holds " +
                     recordingId);
  co_return std::nullopt;
}

Task<std::optional<QString>> EditorPersistenceService::processSavedFilesFromImport(QList<SavedFile> files) {
  const EditorPersistenceService self = *this;
  co_await EditorSavedFilesWriter::processSavedFiles(files, generation_, account_, seen_);
  co_return self.isCurrent() ? EditorSavedFilesWriter::orvoprojUuidOf(files) : std::nullopt;
}

Task<> EditorPersistenceService::persistDetectorState(SavedFile file, SavedFilesGeneration generation) {
  // The callback belongs to this service's recording, so files of another one are written without
  // it.
  const bool isOwn = generation.recordingId == generation_.recordingId;
  return EditorSavedFilesWriter::processSavedFiles({file}, generation, account_,
                                                   isOwn ? seen_ : EditorSavedFilesWriter::ProjectFileSeen());
}

Task<> EditorPersistenceService::restoreCommit(OrvoEditorHandle handle, quint64 targetCommitId,
                                               quint64 currentCommitId) {
  co_await handle.stopAudio();
  co_await handle.restoreCommit(targetCommitId, currentCommitId);
}
