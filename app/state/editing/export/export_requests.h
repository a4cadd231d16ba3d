#pragma once

#include "app/state/editing/edit_controller.h"

/// Asks for the export dialog, and gives exports what they need.
class ExportRequests : public EditController {
 public:
  explicit ExportRequests(EditSession& session) : EditController(session) {}

  /// Published as `state().exports.exportRequest`, with a nonce of its own.
  void requestExport(ExportRequest request);

  /// The open project, for an export: it keeps this and nothing of the editing state, so that another
  /// recording may be chosen meanwhile. Throws "Editor not initialized".
  OrvoEditorHandle editor() const;

 private:
  int requests_ = 0;
};
