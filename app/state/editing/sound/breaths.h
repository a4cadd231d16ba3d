#pragma once

#include "app/state/editing/edit_controller.h"

/// Finds, reviews and treats breaths.
class Breaths : public EditController {
 public:
  explicit Breaths(EditSession& session) : EditController(session) {}
};
