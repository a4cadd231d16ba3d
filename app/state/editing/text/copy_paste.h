#pragma once

#include "app/state/editing/edit_controller.h"

/// Copies words, and pastes them or text that is spoken.
class CopyPaste : public EditController {
 public:
  explicit CopyPaste(EditSession& session) : EditController(session) {}
};
