#pragma once

#include "app/state/editing/edit_controller.h"

/// The levels of speakers and output while somebody looks at them.
class Meters : public EditController {
 public:
  explicit Meters(EditSession& session) : EditController(session) {}
};
