/*
 * Takes each durable command through the editor's record of it: begin, run the tool, complete,
 * save the drafts, persisted, and a last look at the status. execute() joins deliveries of a
 * command that is still running through running_, and runTracked() clears that entry at the end.
 * runOnce() decides from the answer to begin whether to run, only to save, or to hand back the
 * stored receipt. Ids whose outcome is open collect in unresolved_ until a completed receipt is
 * read or acknowledged.
 */
#include "app/state/assistant/connection/assistant_command_coordinator.h"

#include "core/values/json_or_empty.h"
#include "core/waiting/wait.h"
#include "core/wire/assistant_schema.h"
#include "core/wire/fields.h"

namespace {

Json command(const char* action, const QString& operationId) {
  return {{"action", action}, {"operation_id", operationId}};
}

Json with(Json command, const char* key, Json value) {
  command[key] = std::move(value);
  return command;
}

Task<ToolResult> given(ToolResult result) { co_return result; }

bool isIn(const Json& answer, const char* state) {
  return optionalString(answer, "state") == QLatin1String(state);
}

ToolResult receiptIn(const Json& answer, const char* key = "receipt") {
  return ToolResult::fromJson(requiredObject(answer, key));
}

// Looks into the tool's own result: a handler can return normally and still say that it doesn't
// know what happened.
bool isOutcomeUnknown(const ToolResult& result) {
  const Json* error = optionalObject(result.result, "error");
  return error && optionalString(*error, "kind") == u"outcome_unknown";
}

// The tool call id is not compared, so the same command under a new call id still joins the
// running one. Two missing hashes count as equal.
bool isSameCommand(const ClientToolCall& a, const ClientToolCall& b) {
  return a.toolName == b.toolName && a.arguments == b.arguments &&
         optionalString(a.metadata, "arguments_hash") == optionalString(b.metadata, "arguments_hash");
}

}  // namespace

ToolResult failedToolResult(const ClientToolCall& call, const QString& kind, const QString& message) {
  const auto id = call.operationId();
  return {
      call.toolCallId,
      {{"success", false}, {"error", {{"kind", kind}, {"message", message}, {"recovery_action", "stop"}}}},
      message,
      {{"operation_id", id ? Json(*id) : Json()}}};
}

Task<Json> AssistantCommandCoordinator::context() {
  // Keeps the coordinator alive while the coroutine waits for the editor.
  const auto self = shared_from_this();
  const Json protocol = co_await editor_.sendCommand({{"action", "protocol"}});
  if (optionalString(protocol, "schema_hash") != assistantSchemaHash())
    throw std::runtime_error("The editor and app command protocols do not match");
  co_return co_await editor_.sendCommand({{"action", "context"}});
}

// Running

Task<ToolResult> AssistantCommandCoordinator::execute(ClientToolCall call, Handler handler) {
  const auto self = shared_from_this();
  const auto id = call.operationId();
  if (!id) {
    if (call.toolName == u"ask_user") co_return co_await askUser(call, handler);
    // Without an id there is no receipt to keep, so only a tool that changes nothing may run, and
    // it gets no context.
    if (!editor_.isMutating(call.toolName)) co_return co_await handler(call, nullptr);
    co_return failedToolResult(
        call, QStringLiteral("unsupported_protocol"),
        QStringLiteral("This assistant connection does not support durable commands."));
  }
  // A second delivery waits for the first one's result and doesn't start the handler again.
  if (const auto running = running_.constFind(*id); running != running_.constEnd()) {
    if (!isSameCommand(running->call, call))
      co_return failedToolResult(call, QStringLiteral("operation_conflict"),
                                 QStringLiteral("An operation ID was reused with different arguments."));
    const SharedResult<ToolResult> result = running->result;
    co_return co_await result;
  }
  const SharedResult<ToolResult> result;
  // Entered before the run starts. A run that ended without waiting would otherwise remove its
  // entry before it was made, and later deliveries would join a finished one.
  running_.insert(*id, {call, result});
  passOn(runTracked(call, handler, *id), result);
  co_return co_await result;
}

Task<ToolResult> AssistantCommandCoordinator::runTracked(ClientToolCall call, Handler handler,
                                                         QString operationId) {
  const auto self = shared_from_this();
  // Its destructor frees the id however the coroutine ends, by a return or by an exception.
  struct Entry {
    AssistantCommandCoordinator& owner;
    QString id;
    ~Entry() { owner.running_.remove(id); }
  } entry{*this, operationId};
  try {
    // A question is never a mutation, whatever the editor says of its name.
    const bool isMutation = call.toolName != u"ask_user" && editor_.isMutating(call.toolName);
    co_return co_await runOnce(call, handler, isMutation);
  } catch (...) {
    // After an exception the command may have taken effect or not. The id stays here until a later
    // delivery or an acknowledgement finds it completed.
    unresolved_.insert(operationId);
    throw;
  }
}

Task<ToolResult> AssistantCommandCoordinator::runOnce(ClientToolCall call, Handler handler, bool isMutation) {
  const QString id = *call.operationId();
  const Json begun = co_await editor_.sendCommand(
      with(with(command("begin", id), "command", call.toJson()), "mutation", isMutation));
  if (const Json* error = optionalObject(begun, "error"))
    co_return failedToolResult(call, requiredString(*error, "kind"), requiredString(*error, "message"));
  // It ran and was saved before: the stored receipt is the answer, and the handler stays
  // untouched.
  if (isIn(begun, "completed")) {
    unresolved_.remove(id);
    co_return receiptIn(begun);
  }
  // The edit was made but not saved. In the same session the drafts still hold it, so saving is
  // enough; from another session it goes on to the check below.
  if (isIn(begun, "saving") && co_await isOfThisSession(begun))
    co_return co_await persistAndRead(call, begun);
  // A missing "admitted" counts as no, so the tool runs only on the editor's plain word.
  if (!optionalBool(begun, "admitted").value_or(false))
    co_return unknownOutcome(call,
                             QStringLiteral("An earlier delivery of this operation needs reconciliation."));

  const auto context = std::make_shared<AssistantExecutionContext>(
      requiredObject(begun, "before_context"), optionalObject(call.metadata, "expected_context") != nullptr);
  const ToolResult result = co_await handler(call, context);
  // A receipt for another call must not complete this one.
  if (result.toolCallId != call.toolCallId)
    co_return unknownOutcome(call, QStringLiteral("Executor receipt identity mismatch."));
  if (isOutcomeUnknown(result)) {
    unresolved_.insert(id);
    // Noted as an observation and not as complete, so that the editor doesn't take an open outcome
    // for a finished one.
    const Json seen = co_await editor_.sendCommand(with(command("observe", id), "receipt", result.toJson()));
    co_return receiptIn(seen, "last_observation");
  }
  const Json completed =
      co_await editor_.sendCommand(with(command("complete", id), "receipt", result.toJson()));
  co_return co_await persistAndRead(call, completed);
}

Task<bool> AssistantCommandCoordinator::isOfThisSession(Json answer) {
  const Json* before = optionalObject(answer, "before_context");
  const auto session = before ? optionalString(*before, "execution_session_id") : std::nullopt;
  const Json now = co_await context();
  // An answer without a session id never matches, even if the present context has none either.
  co_return session.has_value() && session == optionalString(now, "execution_session_id");
}

Task<ToolResult> AssistantCommandCoordinator::persistAndRead(ClientToolCall call, Json answer) {
  const QString id = *call.operationId();
  if (isIn(answer, "saving")) {
    // Saved before "persisted" is sent. If saving throws, the editor is never told that the edit
    // is on disk, and runTracked() marks the id as unresolved.
    co_await editor_.saveDrafts();
    co_await editor_.sendCommand(command("persisted", id));
  }
  // Asked afresh, since the answer passed in is older than the save. Only a status of "completed"
  // yields a receipt.
  const Json now = co_await editor_.sendCommand(command("status", id));
  if (!isIn(now, "completed"))
    co_return unknownOutcome(call, QStringLiteral("The edit has not been durably saved."));
  unresolved_.remove(id);
  co_return receiptIn(now);
}

ToolResult AssistantCommandCoordinator::unknownOutcome(const ClientToolCall& call, const QString& message) {
  // The call must have an operation id here; it is read without a check.
  unresolved_.insert(*call.operationId());
  return failedToolResult(call, QStringLiteral("outcome_unknown"), message);
}

Task<ToolResult> AssistantCommandCoordinator::decline(ClientToolCall call, QString reason) {
  const auto self = shared_from_this();
  const ToolResult refusal = failedToolResult(call, QStringLiteral("cancelled"), reason);
  // Goes the way of a real run with a handler that only returns the refusal, so that it gets a
  // receipt too. A command already completed keeps its first receipt.
  co_return co_await runOnce(call, [refusal](const auto&, const auto&) { return given(refusal); }, false);
}

/// The service learns where the edit stands after the question.
Task<ToolResult> AssistantCommandCoordinator::askUser(ClientToolCall call, Handler handler) {
  ToolResult answer = co_await handler(call, nullptr);
  answer.metadata = {{"execution_context", co_await context()}};
  co_return answer;
}

// Receipts

Task<ToolStatusResponse> AssistantCommandCoordinator::status(QString operationId, QString toolCallId) {
  const auto self = shared_from_this();
  ToolStatusResponse response{.toolCallId = toolCallId};
  // A command that runs here is answered without asking the editor, with the progress of its tool.
  if (const auto running = running_.constFind(operationId); running != running_.constEnd()) {
    const auto progress = editor_.jobProgress(running->call.toolName);
    response.known = true;
    response.state = "running";
    response.progress = progress ? Json(*progress) : Json();
    co_return response;
  }
  const Json now = co_await editor_.sendCommand(command("status", operationId));
  // An empty answer means that the editor has no record of the id.
  response.known = !now.empty();
  response.completed = isIn(now, "completed");
  response.state = now.contains("state") ? now["state"] : Json();
  if (const Json* receipt = response.completed ? optionalObject(now, "receipt") : nullptr) {
    const ToolResult result = ToolResult::fromJson(*receipt);
    response.result = result.result;
    response.error = result.error;
  }
  co_return response;
}

Task<> AssistantCommandCoordinator::acknowledge(QString operationId) {
  const auto self = shared_from_this();
  // Anything not completed is left alone, so an early acknowledgement can't drop a receipt still
  // to come.
  if (!isIn(co_await editor_.sendCommand(command("status", operationId)), "completed")) co_return;
  co_await editor_.sendCommand(command("ack", operationId));
  unresolved_.remove(operationId);
}

Task<QList<ToolResult>> AssistantCommandCoordinator::outbox() {
  const auto self = shared_from_this();
  const Json answer = co_await editor_.sendCommand({{"action", "outbox"}});
  QList<ToolResult> receipts;
  for (const Json& receipt : listIn(answer, "receipts")) receipts += ToolResult::fromJson(receipt);
  co_return receipts;
}
