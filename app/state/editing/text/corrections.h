#pragma once

#include "app/state/editing/edit_controller.h"

/// Replaces words by text or synthesised speech.
class Corrections : public EditController {
 public:
  explicit Corrections(EditSession& session) : EditController(session) {}
};
