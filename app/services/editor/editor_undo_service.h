#pragma once

#include "app/services/editor/assistant_execution_context.h"
#include "app/services/editor/editor_history_entry.h"
#include "bridge/handles/orvo_editor_handle.h"

/// The steps of the active composition, newest first.
struct HistoryLists {
  QList<EditorHistoryEntry> undoEntries;
  QList<EditorHistoryEntry> redoEntries;
  bool operator==(const HistoryLists&) const = default;
};

/// What became of an undo or redo.
struct HistoryChange {
  bool changed = false;
  /// The composition that is active now. Nothing when the engine didn't say.
  std::optional<quint64> commitHint;
  bool operator==(const HistoryChange&) const = default;
};

/// The history of the open project.
class EditorUndoService {
 public:
  /// Give the composition that is active afterwards; nothing when there was no step to take.
  static Task<std::optional<quint64>> undo(OrvoEditorHandle editor);
  static Task<std::optional<quint64>> redo(OrvoEditorHandle editor);

  /// Undo or redo for the user, or for a command of the assistant, which only takes back its own steps.
  static Task<HistoryChange> historyAction(OrvoEditorHandle editor, bool isRedo,
                                           std::shared_ptr<AssistantExecutionContext> assistant = {});
  static Task<HistoryLists> getJournal(OrvoEditorHandle editor);
};
