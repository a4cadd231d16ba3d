#pragma once

#include "app/state/editing/edit_controller.h"
#include "core/values/json.h"

class PendingEdits;

/// What the assistant asks of the editor beside its edits.
class AssistantAccess : public EditController {
 public:
  AssistantAccess(EditSession& session, PendingEdits& pendingEdits)
      : EditController(session), pendingEdits_(pendingEdits) {}

  /// Gives the engine a durable command on this recording. Throws "The editor is not ready", what the engine
  /// throws, and JsonError for an answer that is no object.
  Task<Json> assistantCommand(Json command);
  /// How far a tool is that takes long, from 0 to 1.
  std::optional<double> assistantJobProgress(const QString& toolName) const;

  /// After each tool that may have changed something: reads the engine again if it has moved on, and selects
  /// the first edit that is newly proposed.
  Task<> refreshAfterAssistantTool(EditScope scope, bool hadPendingEdits);

 private:
  PendingEdits& pendingEdits_;
};
