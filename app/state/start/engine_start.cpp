/*
 * Ties the steps of the start to the program's own engine. whole() hands out callables that run
 * only when the start or an installed hook calls them; only the listener for lost files is set up
 * at once.
 */
#include "app/services/engine/bundled_models.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/state/start/bootstrap.h"
#include "bridge/engine_functions.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

// The runtime has to be ready before a model is loaded. Without a model path the engine is still
// initialized and only the detector is left out.
Task<> warmEngineUp() {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  if (const auto model = co_await OrvoEditorService::instance().resolveMusicDetectModelPath())
    co_await warmMusicDetector(*model);
}

Task<bool> hasPendingWork(QString recordingId) {
  // Either side is enough. The writer is asked only when the editor has nothing pending.
  co_return co_await OrvoEditorService::instance().hasPendingChangesForRecording(recordingId) ||
      EditorSavedFilesWriter::hasPendingOrSaving(recordingId);
}

void tellOfLostFile(const QString&) {
  OrvoToast::show(QStringLiteral("A file that belongs to your last edits is missing on this computer."),
                  {.type = OrvoToastType::Error,
                   .title = QStringLiteral("Some edits could not be saved"),
                   .autoCloseDuration = std::nullopt});
}

}  // namespace

EngineStart EngineStart::whole() {
  // Static, so that calling whole() again doesn't add a second listener and show each loss twice.
  static const Subscription losses = EditorSavedFilesWriter::fileLost().listen(tellOfLostFile);
  // The hooks below refer to this service and don't own it, so it has to outlive them.
  OrvoEditorService& editor = OrvoEditorService::instance();
  return {
      .tagModels = [] { return configureBundledModelTelemetry(); },
      .release = {.invalidate = [&editor](QString id) { return editor.invalidateForRecording(id); },
                  .disposeForRecording = [&editor](QString id) { return editor.disposeIfHoldsRecording(id); },
                  .currentlyLoadedRecordingId = [&editor] { return editor.currentlyLoadedRecordingId(); },
                  .disposeAll = [&editor] { return editor.disposeSharedHandle(); },
                  .hasPendingWork = hasPendingWork,
                  .clearPendingSaves = EditorSavedFilesWriter::clearPendingForRecording},
      .reportPanic = [] { return OrvoEditorRuntime::instance().reportLastPanic(); },
      .warmUp = warmEngineUp};
}
