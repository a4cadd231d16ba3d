#pragma once

#include "app/services/editor/engine_tool.h"
#include "app/state/editor_actions/editor_action.h"

/// Lets one of the engine's tools stage its edits, as one edit of the project.
Task<EngineToolReply> stageWithEngineTool(ActionContext context, QString tool, Json arguments);

/// What a tool's answer means.
ActionOutcome engineOutcome(const EngineToolReply& reply, bool readOnly = false);
