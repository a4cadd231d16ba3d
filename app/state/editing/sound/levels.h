#pragma once

#include "app/state/editing/edit_controller.h"

/// Gains, range levels and places in the room.
class Levels : public EditController {
 public:
  explicit Levels(EditSession& session) : EditController(session) {}
};
