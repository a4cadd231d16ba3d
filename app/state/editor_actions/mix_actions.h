#pragma once

#include "app/state/editor_actions/editor_action.h"

/// What was separated from the speech, and how far that is, for the assistant.
Task<Json> separationState(ActionContext context);
