/*
 * Passes the assistant's commands to the engine as JSON text, and brings the editor's state up to
 * the engine's version after a tool has run.
 */
#include "app/state/editing/session/assistant_access.h"

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"

Task<Json> AssistantAccess::assistantCommand(Json command) {
  const auto self = alive();
  if (!session_.isOpen()) throw std::runtime_error("The editor is not ready");
  // Replaces an id that the command brought along, so it is about the open recording.
  command["recording_id"] = session_.recordingId();
  const QString answer = co_await session_.services().editor.assistantCommandForRecording(
      session_.recordingId(), QString::fromUtf8(toJsonText(command)));
  Json reply = parseJson(answer.toUtf8());
  // A null answer counts as an empty object; a list or a number throws.
  if (reply.is_null()) co_return Json::object();
  if (!reply.is_object()) throw JsonError("The engine's answer is no object");
  co_return reply;
}

std::optional<double> AssistantAccess::assistantJobProgress(const QString& toolName) const {
  if (toolName != u"set_plosive_repair" || !session_.busy().has(BusyReason::preparingPlosiveRepair))
    return std::nullopt;
  return session_.busy().progress().value();
}

Task<> AssistantAccess::refreshAfterAssistantTool(EditScope scope, bool hadPendingEdits) {
  const auto self = alive();
  co_await session_.queue().run(scope, [this](EditScope turn) -> Task<> {
    const quint64 version = co_await session_.engine(turn).getStateVersion();
    // Ends only this turn in the queue: the selection below is still looked at.
    if (version == session_.state().transcript.version()) co_return;
    session_.changed(turn);
    co_await session_.refresh(turn);
  });
  // Read after the turn, so proposals that the refresh brought are seen. A group that is already
  // selected stays selected.
  const HistoryState& history = session_.state().history;
  if (!hadPendingEdits && history.hasPendingEdits && !history.selectedGroupId)
    pendingEdits_.selectFirstGroup();
}
