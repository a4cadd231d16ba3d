#pragma once

#include "app/state/editor_actions/editor_action.h"

/// What the player does and where it is heard, for the assistant.
Task<Json> playerState(ActionContext context);
