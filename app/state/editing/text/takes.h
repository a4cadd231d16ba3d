#pragma once

#include "app/state/editing/edit_controller.h"

/// The takes of synthesised speech of a pending group.
class Takes : public EditController {
 public:
  explicit Takes(EditSession& session) : EditController(session) {}
};
