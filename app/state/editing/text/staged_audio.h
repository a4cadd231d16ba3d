#pragma once

#include "app/state/editing/edit_controller.h"

/// Adds sound from files to the transcript.
class StagedAudio : public EditController {
 public:
  explicit StagedAudio(EditSession& session) : EditController(session) {}
};
