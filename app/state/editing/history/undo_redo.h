#pragma once

#include "app/state/editing/edit_controller.h"

class Corrections;
class Effects;
class PendingEdits;
class Speakers;

/// Takes the steps of the active composition back, and makes them again.
class UndoRedo : public EditController {
 public:
  UndoRedo(EditSession& session, PendingEdits& pendingEdits, Corrections& corrections, Effects& effects,
           Speakers& speakers)
      : EditController(session),
        pendingEdits_(pendingEdits),
        corrections_(corrections),
        effects_(effects),
        speakers_(speakers) {}

  // For a command of the assistant they throw what the engine throws: it must know whether its step was
  // stale.

  /// What is no step, but newer than all of them, is taken back first: a correction that is still being
  /// spoken, and a speaker's name.
  Task<EditResult> undoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Undo); }
  Task<EditResult> redoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Redo); }

 private:
  Task<EditResult> step(EditScope scope, UndoRedoEventType event);

  PendingEdits& pendingEdits_;
  Corrections& corrections_;
  Effects& effects_;
  Speakers& speakers_;
};
