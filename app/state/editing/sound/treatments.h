#pragma once

#include "app/state/editing/edit_controller.h"

/// Word levelling, plosive repair and auto level.
class Treatments : public EditController {
 public:
  explicit Treatments(EditSession& session) : EditController(session) {}
};
