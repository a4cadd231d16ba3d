#pragma once

#include "app/services/editor/assistant_execution_context.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/values/units.h"

/// Edits of the open project that need more than the engine's call of the same name. Places are state
/// indices.
class EditorEditService {
 public:
  /// Replaces everything from the first to the last of these places. With `regenerateAudio` the text is
  /// spoken; without, the old sound stays. Gives the pending edit, if there is one.
  static Task<std::optional<quint64>> replaceAtIndices(
      OrvoEditorHandle editor, QList<quint64> stateIndices, QString text, bool regenerateAudio,
      std::shared_ptr<AssistantExecutionContext> assistant = {});
  /// Moves the borders of a word within its source audio.
  static Task<RecalibrationOutcome> recalibrateTargetWord(OrvoEditorHandle editor, quint64 stateIndex,
                                                          Milliseconds start, Milliseconds end);
};
