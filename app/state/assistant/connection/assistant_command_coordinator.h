#pragma once

#include <QHash>
#include <QSet>

#include "app/services/editor/assistant_execution_context.h"
#include "core/waiting/task.h"
#include "core/wire/assistant_messages.h"

/// Sees to it that a command of the assistant's service takes effect once at most, however often it is
/// delivered, and that only what is saved is reported as done. The engine keeps the commands and their
/// receipts.
class AssistantCommandCoordinator : public std::enable_shared_from_this<AssistantCommandCoordinator> {
 public:
  struct Editor {
    std::function<Task<Json>(Json command)> sendCommand;
    std::function<Task<>()> saveDrafts;
    std::function<bool(const QString& toolName)> isMutating;
    /// From 0 to 1. None: not known.
    std::function<std::optional<double>(const QString& toolName)> jobProgress;
  };
  /// Runs the tool. `context` is null for a call that is no durable command.
  using Handler = std::function<Task<ToolResult>(ClientToolCall call,
                                                 std::shared_ptr<AssistantExecutionContext> context)>;

  explicit AssistantCommandCoordinator(Editor editor) : editor_(std::move(editor)) {}

  /// The state of the edit, as commands name it. Throws when the engine speaks another protocol.
  Task<Json> context();
  /// Throws when the engine or the save fails: then nobody knows what became of the call.
  Task<ToolResult> execute(ClientToolCall call, Handler handler);
  /// Leaves the receipt that the command was never run, unless it was.
  Task<ToolResult> decline(ClientToolCall call, QString reason);
  Task<ToolStatusResponse> status(QString operationId, QString toolCallId);
  /// The service has stored the receipt.
  Task<> acknowledge(QString operationId);
  /// Receipts that the service hasn't acknowledged, oldest first.
  Task<QList<ToolResult>> outbox();
  /// What became of some command isn't known for sure.
  bool hasUnresolvedOperations() const { return !unresolved_.isEmpty(); }

 private:
  struct Running {
    ClientToolCall call;
    SharedResult<ToolResult> result;
  };
  Task<ToolResult> runOnce(ClientToolCall call, Handler handler, bool isMutation);
  Task<ToolResult> runTracked(ClientToolCall call, Handler handler, QString operationId);
  Task<ToolResult> askUser(ClientToolCall call, Handler handler);
  Task<bool> isOfThisSession(Json answer);
  Task<ToolResult> persistAndRead(ClientToolCall call, Json answer);
  ToolResult unknownOutcome(const ClientToolCall& call, const QString& message);

  const Editor editor_;
  QHash<QString, Running> running_;
  QSet<QString> unresolved_;
};

/// A call that failed in the editor's own layers.
ToolResult failedToolResult(const ClientToolCall& call, const QString& kind, const QString& message);
