#pragma once

#include "app/state/editing/edit_controller.h"

class Effects;
class PendingEdits;

/// Takes back the newest thing that was done in the active composition, and does it again. Deeds tells what
/// that is.
class UndoRedo : public EditController {
 public:
  UndoRedo(EditSession& session, PendingEdits& pendingEdits, Effects& effects)
      : EditController(session), pendingEdits_(pendingEdits), effects_(effects) {}

  // For a command of the assistant they throw what the engine throws: it must know whether its step was
  // stale.

  Task<EditResult> undoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Undo); }
  Task<EditResult> redoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Redo); }
  bool canUndo() const;
  bool canRedo() const { return session_.deeds().next().has_value(); }

 private:
  Task<EditResult> step(EditScope scope, UndoRedoEventType event);
  Task<bool> takeStep(EditTurn turn, bool isRedo, qint64 step);

  PendingEdits& pendingEdits_;
  Effects& effects_;
};
