#pragma once

#include "app/state/editing/edit_controller.h"

/// Plays, stops, seeks, and says where playback is.
class Transport : public EditController {
 public:
  explicit Transport(EditSession& session) : EditController(session) {}
};
