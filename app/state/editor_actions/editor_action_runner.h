#pragma once

#include "app/state/editor_actions/editor_action.h"

/// Runs editor actions. Whatever goes wrong becomes an outcome.
class EditorActionRunner {
 public:
  static Task<ActionOutcome> run(const EditorActionRegistration& action, ActionContext context,
                                 std::any argument = {});
};
