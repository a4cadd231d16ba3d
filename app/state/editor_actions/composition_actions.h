#pragma once

#include "app/state/editor_actions/editor_action.h"

// What the assistant is told of the compositions.

/// In the engine's order.
Task<Json> compositionList(ActionContext context);
/// The id of the open one. Null when there is none.
Json openComposition(const ActionContext& context);
