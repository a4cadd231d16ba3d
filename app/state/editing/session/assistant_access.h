#pragma once

#include "app/state/editing/edit_controller.h"
#include "core/values/json.h"

class Compositions;
class PendingEdits;

/// What the assistant asks of the editor beside its edits.
class AssistantAccess : public EditController {
 public:
  AssistantAccess(EditSession& session, PendingEdits& pendingEdits, Compositions& compositions)
      : EditController(session), pendingEdits_(pendingEdits), compositions_(compositions) {}

  /// Gives the engine a durable command on this recording. Throws "The editor is not ready", what the engine
  /// throws, and JsonError for an answer that is no object.
  Task<Json> assistantCommand(Json command);
  /// How far a tool is that takes long, from 0 to 1.
  std::optional<double> assistantJobProgress(const QString& toolName) const;

  /// What the editor showed before a tool ran.
  struct Before {
    std::optional<quint64> compositionId;
    bool hasPendingEdits = false;
  };
  Before before() const;
  /// After each tool that may have changed something: reads the engine again if it has moved on, selects the
  /// first edit that is newly proposed, and tells when another composition is shown.
  Task<> refreshAfterAssistantTool(EditScope scope, Before before);

 private:
  PendingEdits& pendingEdits_;
  Compositions& compositions_;
};
