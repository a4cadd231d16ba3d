/*
 * Takes a tool call of the service from its arrival to its ToolResult. handle passes questions and
 * feedback on to their own objects and enters other calls in toolExecutions. dispatch then checks
 * the registration, arguments, editor, analysis and composition in this order, and run hands the
 * action to EditorActionRunner. Every return of these two goes through completeExecution, directly
 * or by way of refuse, which closes the entry that the chat shows. status reads the entries back
 * later.
 */
#include "app/state/assistant/turn/assistant_tools.h"

#include "app/state/editing/session/assistant_access.h"
#include "app/state/editor_actions/editor_action_runner.h"
#include "core/waiting/best_effort.h"

namespace {

QString quoted(const QString& text) { return u'"' + text + u'"'; }

std::optional<QString> errorMessageIn(const Json& result) {
  const Json* error = optionalObject(result, "error");
  return error ? optionalString(*error, "message") : std::nullopt;
}

}  // namespace

QStringList AssistantTools::clientTools() {
  QStringList names{QStringLiteral("ask_user")};
  // Actions without a parser are left out, since dispatch would refuse them as unknown_tool.
  for (const EditorActionRegistration& action : EditorActionRegistry::registrations())
    if (action.parser) names += QLatin1String(action.name);
  return names;
}

bool AssistantTools::isMutating(const QString& toolName) {
  const EditorActionRegistration* action = EditorActionRegistry::registrationFor(toolName);
  // A name without a registration counts as mutating.
  return !action || !action->spec.readOnly;
}

Task<ToolResult> AssistantTools::handle(ClientToolCall call,
                                        std::shared_ptr<AssistantExecutionContext> command) {
  const auto self = core_.alive();
  // Comes before the entry is made, so a call that meets a stopping turn leaves no trace in the
  // chat.
  if (core_.turn.isStopping())
    co_return ToolResult{.toolCallId = call.toolCallId, .error = QStringLiteral("Cancelled by user")};
  core_.turn.breaksBeforeNextChunk = true;
  // These two return before an entry is made here, as they show something of their own to the
  // user.
  if (call.toolName == u"ask_user") co_return co_await questions_.handleAskUserToolCall(call);
  if (call.toolName == u"ask_for_feedback") co_return co_await feedback_.handleAskForFeedbackToolCall(call);
  // Entered before the checks, because completeExecution finds the call by this id; refused calls
  // show up in the chat too.
  core_.update([&](EditorAssistantState& state) {
    state.toolExecutions += ToolExecution{.id = call.toolCallId,
                                          .name = call.toolName,
                                          .displayName = call.displayName,
                                          .args = call.arguments,
                                          .startedAt = QDateTime::currentDateTime()};
    core_.turn.execute(state, call.displayName.value_or(call.toolName));
  });
  co_return co_await dispatch(call, command);
}

Task<ToolResult> AssistantTools::dispatch(ClientToolCall call,
                                          std::shared_ptr<AssistantExecutionContext> command) {
  const QString name = quoted(call.toolName);
  const EditorActionRegistration* action = EditorActionRegistry::registrationFor(call.toolName);
  if (!action || !action->parser)
    co_return refuse(
        call, {QStringLiteral("unknown_tool"), QStringLiteral("This build has no handler for %1.").arg(name),
               QStringLiteral("Do not retry this tool. Use a different tool, or tell the user "
                              "their app version does not support it yet.")});
  // Held until dispatch ends, as the parser gets no more than a reference.
  const auto deps = deps_.lock();
  ToolArguments arguments;
  try {
    arguments = action->parser(call.arguments, *deps);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: %1 argument parsing threw").arg(call.toolName), error);
    arguments.error = QStringLiteral("The arguments for %1 could not be read.").arg(name);
    arguments.retryHint = QStringLiteral(
        "Check each argument against the tool schema — most often one has the wrong type — then retry.");
  }
  if (arguments.error)
    co_return refuse(
        call, {QStringLiteral("invalid_args"), *arguments.error, arguments.retryHint.value_or(QString())});
  if (!core_.editing() || !core_.editing()->session().isOpen())
    co_return refuse(call, {QStringLiteral("editor_not_initialized"),
                            QStringLiteral("The editor is not yet initialised. Wait for the editor_ready "
                                           "event before retrying."),
                            QStringLiteral("Wait for editor_ready, then retry the original tool call.")});
  // Actions marked analysisExempt pass. For the others the reason goes out as a bare error,
  // without the result object that refuse builds.
  if (!action->spec.analysisExempt && core_.isAnalysisGateActive()) {
    const QString reason = QStringLiteral(
        "audio_analysis_running: the editor is analysing audio, so this action was not applied. Tell the "
        "user to try again once analysis finishes.");
    completeExecution(call.toolCallId, reason, {});
    co_return ToolResult{.toolCallId = call.toolCallId, .error = reason};
  }
  // The first tool of a turn that has no compositions yet fixes them; later calls are measured
  // against the same ones, so a switch by the user in between is refused.
  if (!core_.turn.compositions) core_.captureCompositions();
  if (!core_.turn.compositions->isCurrent())
    co_return refuse(call, {QStringLiteral("composition_changed"),
                            QStringLiteral("The user switched compositions while this turn was running."),
                            QStringLiteral("Stop this turn. Wait for the user to request work on the "
                                           "selected composition.")});
  co_return co_await run(call, *action, arguments.value, command);
}

Task<ToolResult> AssistantTools::run(ClientToolCall call, const EditorActionRegistration& action,
                                     std::any arguments, std::shared_ptr<AssistantExecutionContext> command) {
  // Kept here, so that the refresh reaches the editing that the action ran on, even if the
  // assistant has another one by then.
  const auto editing = core_.editing();
  EditScope scope = editing->scope();
  scope.assistant = command;
  scope.compositions = core_.turn.compositions;
  const EditScope afterwards = scope;  // A stop doesn't keep the editor from showing what was done.
  // Set after the copy above, which therefore carries no token of this call. If the cancellation
  // was requested before the call began, the token is cancelled from the start.
  scope.cancellation = cancellationOf(call).token();
  // Read before the action runs, since the action may itself add pending edits.
  const bool hadPendingEdits = editing->state().history.hasPendingEdits;
  const ActionOutcome outcome =
      co_await EditorActionRunner::run(action, {editing, scope, call.toolCallId, deps_.lock()}, arguments);

  const Json wire = outcome.toWire();
  // Comes before the failure is handled, because a failed action may have done part of its work.
  markPanelChanged(action.group, outcome);
  if (outcome.kind == ActionOutcomeKind::failed) {
    const Json* error = optionalObject(wire, "error");
    const Json none = Json::object();
    const Json& told = error ? *error : none;
    // Takes the message from the wire's error, then from the outcome, and the fixed sentence when
    // both have none.
    const QString message =
        optionalString(told, "message")
            .value_or(outcome.message.value_or(QStringLiteral("The edit could not be completed.")));
    ToolResult result = refuse(call, {optionalString(told, "kind").value_or(QStringLiteral("internal_error")),
                                      message, optionalString(told, "retry_hint").value_or(QString()), wire});
    // Lays the refusal over the wire. Fields such as "partial" survive, "success" and "error" are
    // replaced, and the original stays whole under the error's "details".
    Json merged = wire;
    merged.update(result.result);
    result.result = merged;
    co_return result;
  }
  // Awaited before the result goes out, so that the service doesn't hear of the edit ahead of the
  // refresh.
  if (!action.spec.readOnly && outcome.kind != ActionOutcomeKind::refused)
    co_await bestEffort(editing->assistant().refreshAfterAssistantTool(afterwards, hadPendingEdits),
                        QStringLiteral("EditorAssistant: Failed to refresh state"));
  // An outcome that didn't fail can still carry an error; its message then goes out beside the
  // full result.
  const auto error = errorMessageIn(wire);
  completeExecution(call.toolCallId, error, wire);
  co_return ToolResult{.toolCallId = call.toolCallId, .result = wire, .error = error};
}

// Makes a source when the id is new, whoever asks first. A cancel for "a" that comes before its
// run is thus found by that run, while asking for "b" replaces the source of "a".
CancellationSource& AssistantTools::cancellationOf(const ClientToolCall& call) {
  if (cancellation_.first != call.toolCallId) cancellation_ = {call.toolCallId, {}};
  return cancellation_.second;
}

ToolResult AssistantTools::refuse(const ClientToolCall& call, const Problem& problem) {
  // The hint and the details are left out when there are none, so a reader has to expect them
  // missing.
  Json error = {{"kind", problem.kind}, {"message", problem.message}};
  if (!problem.retryHint.isEmpty()) error["retry_hint"] = problem.retryHint;
  if (problem.details) error["details"] = *problem.details;
  const Json result = {{"success", false}, {"error", error}};
  completeExecution(call.toolCallId, problem.message, result);
  return {.toolCallId = call.toolCallId, .result = result, .error = problem.message};
}

// What the chat and the panels show of it

void AssistantTools::completeExecution(const QString& toolCallId, const std::optional<QString>& error,
                                       const std::optional<Json>& result) {
  core_.update([&](EditorAssistantState& state) {
    // An id without an entry changes nothing. An error or result that isn't given leaves the
    // entry's field as it was.
    const auto execution = std::ranges::find(state.toolExecutions, toolCallId, &ToolExecution::id);
    if (execution != state.toolExecutions.end()) {
      execution->completedAt = QDateTime::currentDateTime();
      if (error) execution->error = error;
      if (result) execution->result = result;
      // The entry was completed first, so it no longer counts as running. The turn goes back to
      // thinking when no other one runs either.
      if (std::ranges::none_of(state.toolExecutions, &ToolExecution::isRunning)) core_.turn.executed(state);
    }
  });
}

void AssistantTools::markPanelChanged(const char* panel, const ActionOutcome& outcome) {
  const bool isPartlyDone = optionalBool(outcome.result, "partial").value_or(false);
  // The panel that the user is looking at needs no mark, and an action without a panel has none to
  // mark.
  if (!panel || core_.visiblePanel == QLatin1String(panel)) return;
  // A failed action with "partial": true still marks its panel; one without it doesn't.
  if (outcome.kind != ActionOutcomeKind::applied && !isPartlyDone) return;
  core_.update([&](EditorAssistantState& state) { state.unviewedPanelChanges += QLatin1String(panel); });
}

ToolStatusResponse AssistantTools::status(const QString& toolCallId) const {
  const EditorAssistantState& state = core_.state();
  const auto answer = [&](const QList<ToolExecution>& executions) -> std::optional<ToolStatusResponse> {
    const auto found = std::ranges::find(executions, toolCallId, &ToolExecution::id);
    if (found == executions.end()) return std::nullopt;
    return ToolStatusResponse{.toolCallId = toolCallId,
                              .known = true,
                              .completed = found->result || found->error,
                              .result = found->result.value_or(Json::object()),
                              .error = found->error};
  };
  // The current turn is searched before the executions stored with messages. An id found in
  // neither gives a response with just the id filled in.
  if (const auto running = answer(state.toolExecutions)) return *running;
  for (const EditorChatMessage& message : state.messages)
    if (const auto done = answer(message.toolExecutions)) return *done;
  return {.toolCallId = toolCallId};
}
