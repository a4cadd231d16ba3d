#pragma once

#include "app/state/editing/edit_controller.h"

/// Shortens long pauses.
class PauseRules : public EditController {
 public:
  explicit PauseRules(EditSession& session) : EditController(session) {}
};
