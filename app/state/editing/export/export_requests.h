#pragma once

#include "app/state/editing/edit_controller.h"

/// Opens the export dialog, and exports.
class ExportRequests : public EditController {
 public:
  explicit ExportRequests(EditSession& session) : EditController(session) {}
};
