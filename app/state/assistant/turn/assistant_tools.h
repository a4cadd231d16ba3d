#pragma once

#include "app/state/assistant/turn/assistant_feedback.h"
#include "app/state/assistant/turn/assistant_questions.h"
#include "app/state/editor_actions/editor_action_registry.h"

/// Runs the tools of the assistant's service as actions of the editor.
class AssistantTools {
 public:
  AssistantTools(AssistantCore& core, AssistantQuestions& questions, AssistantFeedback& feedback,
                 std::weak_ptr<AssistantToolDeps> deps)
      : core_(core), questions_(questions), feedback_(feedback), deps_(std::move(deps)) {}

  /// Every refusal comes as a result.
  Task<ToolResult> handle(ClientToolCall call, std::shared_ptr<AssistantExecutionContext> command);
  /// Also of a call that hasn't begun.
  void requestCancellation(const ClientToolCall& call) { cancellationOf(call).cancel(); }
  /// Of a call that left no receipt: what the chat knows of it.
  ToolStatusResponse status(const QString& toolCallId) const;

  /// "ask_user" and all actions that the assistant may call.
  static QStringList clientTools();
  static bool isMutating(const QString& toolName);

 private:
  struct Problem {
    QString kind;
    QString message;
    QString retryHint = {};
    std::optional<Json> details = {};
  };
  Task<ToolResult> dispatch(ClientToolCall call, std::shared_ptr<AssistantExecutionContext> command);
  Task<ToolResult> run(ClientToolCall call, const EditorActionRegistration& action, std::any arguments,
                       std::shared_ptr<AssistantExecutionContext> command);
  CancellationSource& cancellationOf(const ClientToolCall& call);
  ToolResult refuse(const ClientToolCall& call, const Problem& problem);
  void completeExecution(const QString& toolCallId, const std::optional<QString>& error,
                         const std::optional<Json>& result);
  void markPanelChanged(const char* panel, const ActionOutcome& outcome);

  AssistantCore& core_;
  AssistantQuestions& questions_;
  AssistantFeedback& feedback_;
  const std::weak_ptr<AssistantToolDeps> deps_;
  /// Of the newest call: only one runs at a time.
  std::pair<QString, CancellationSource> cancellation_;
};
