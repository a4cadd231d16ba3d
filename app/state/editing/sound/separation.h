#pragma once

#include "app/state/editing/edit_controller.h"

/// Music and noise taken apart from the speech.
class Separation : public EditController {
 public:
  explicit Separation(EditSession& session) : EditController(session) {}
};
