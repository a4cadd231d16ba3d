#pragma once

#include "app/state/editing/edit_controller.h"

/// The two effect plug-ins and their macros.
class Effects : public EditController {
 public:
  explicit Effects(EditSession& session) : EditController(session) {}
};
