#pragma once

#include "app/state/editor_actions/editor_action.h"

/// Runs editor actions. Whatever goes wrong becomes an outcome:
///
///   const EditorActionRegistration* action = EditorActionRegistry::registrationFor(toolName);
///   const ToolArguments parsed = action->parser(arguments, *assistant);
///   const ActionOutcome outcome =
///       co_await EditorActionRunner::run(*action, {editing, scope, toolCallId, assistant}, parsed.value);
class EditorActionRunner {
 public:
  static Task<ActionOutcome> run(const EditorActionRegistration& action, ActionContext context,
                                 std::any argument = {});
};
