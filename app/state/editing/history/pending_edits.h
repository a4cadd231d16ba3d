#pragma once

#include "app/state/editing/edit_controller.h"

/// Accepts, discards and selects proposed edits.
class PendingEdits : public EditController {
 public:
  explicit PendingEdits(EditSession& session) : EditController(session) {}
};
