#include "app/services/engine/bundled_models.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/state/start/bootstrap.h"
#include "bridge/engine_functions.h"

namespace {

Task<> warmEngineUp() {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  if (const auto model = co_await OrvoEditorService::instance().resolveMusicDetectModelPath())
    co_await warmMusicDetector(*model);
}

}  // namespace

EngineStart EngineStart::whole() {
  OrvoEditorService& editor = OrvoEditorService::instance();
  return {
      .tagModels = [] { return configureBundledModelTelemetry(); },
      .release = {.invalidate = [&editor](QString id) { return editor.invalidateForRecording(id); },
                  .disposeForRecording = [&editor](QString id) { return editor.disposeIfHoldsRecording(id); },
                  .currentlyLoadedRecordingId = [&editor] { return editor.currentlyLoadedRecordingId(); },
                  .disposeAll = [&editor] { return editor.disposeSharedHandle(); },
                  .hasPendingWork =
                      [&editor](QString id) { return editor.hasPendingChangesForRecording(id); }},
      .reportPanic = [] { return OrvoEditorRuntime::instance().reportLastPanic(); },
      .warmUp = warmEngineUp};
}
