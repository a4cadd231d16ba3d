#pragma once

#include "app/state/editing/edit_controller.h"

/// Plays a word or a stretch with its surroundings.
class Previews : public EditController {
 public:
  explicit Previews(EditSession& session) : EditController(session) {}
};
