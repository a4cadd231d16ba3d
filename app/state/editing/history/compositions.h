#pragma once

#include "app/state/editing/edit_controller.h"

/// Makes, chooses, names and deletes compositions.
class Compositions : public EditController {
 public:
  explicit Compositions(EditSession& session) : EditController(session) {}
};
