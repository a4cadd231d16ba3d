#pragma once

#include "app/state/editing/edit_controller.h"

/// Deletes, cuts, restores and resets words, assigns speakers, sets paragraphs and silences.
class TextEdits : public EditController {
 public:
  explicit TextEdits(EditSession& session) : EditController(session) {}
};
