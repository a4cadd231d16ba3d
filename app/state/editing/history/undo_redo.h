#pragma once

#include "app/state/editing/edit_controller.h"

class PendingEdits;

/// Takes the steps of the active composition back, and makes them again.
class UndoRedo : public EditController {
 public:
  UndoRedo(EditSession& session, PendingEdits& pendingEdits)
      : EditController(session), pendingEdits_(pendingEdits) {}

  // For a command of the assistant they throw what the engine throws: it must know whether its step was
  // stale.
  Task<EditResult> undoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Undo); }
  Task<EditResult> redoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Redo); }

 private:
  Task<EditResult> step(EditScope scope, UndoRedoEventType event);

  PendingEdits& pendingEdits_;
};
