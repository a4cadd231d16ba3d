#pragma once

#include "app/state/editing/edit_controller.h"

class Corrections;
class Effects;
class PendingEdits;

/// Takes the steps of the active composition back, and makes them again.
class UndoRedo : public EditController {
 public:
  UndoRedo(EditSession& session, PendingEdits& pendingEdits, Corrections& corrections, Effects& effects)
      : EditController(session), pendingEdits_(pendingEdits), corrections_(corrections), effects_(effects) {}

  // For a command of the assistant they throw what the engine throws: it must know whether its step was
  // stale.

  /// A correction that is still being spoken is called off, if nothing was edited since it was asked for.
  Task<EditResult> undoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Undo); }
  Task<EditResult> redoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Redo); }

 private:
  Task<EditResult> step(EditScope scope, UndoRedoEventType event);

  PendingEdits& pendingEdits_;
  Corrections& corrections_;
  Effects& effects_;
};
