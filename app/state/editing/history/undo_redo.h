#pragma once

#include "app/state/editing/edit_controller.h"

class Corrections;
class Effects;
class PendingEdits;
class Speakers;
class Treatments;

/// Takes the steps of the active composition back, and makes them again.
class UndoRedo : public EditController {
 public:
  UndoRedo(EditSession& session, PendingEdits& pendingEdits, Corrections& corrections, Effects& effects,
           Speakers& speakers, Treatments& treatments)
      : EditController(session),
        pendingEdits_(pendingEdits),
        corrections_(corrections),
        effects_(effects),
        speakers_(speakers),
        treatments_(treatments) {}

  // For a command of the assistant they throw what the engine throws: it must know whether its step was
  // stale.

  /// What is no step, but newer than all of them, is taken back first: a correction that is still being
  /// spoken, a speaker's name, and the repair of plosives while that is prepared.
  Task<EditResult> undoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Undo); }
  Task<EditResult> redoLastEdit(EditScope scope) { return step(scope, UndoRedoEventType::Redo); }
  bool canUndo() const;
  bool canRedo() const;

 private:
  Task<EditResult> step(EditScope scope, UndoRedoEventType event);

  PendingEdits& pendingEdits_;
  Corrections& corrections_;
  Effects& effects_;
  Speakers& speakers_;
  Treatments& treatments_;
};
