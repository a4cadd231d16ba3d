#pragma once

#include "app/state/editing/edit_controller.h"

/// Undoes and redoes.
class UndoRedo : public EditController {
 public:
  explicit UndoRedo(EditSession& session) : EditController(session) {}
};
