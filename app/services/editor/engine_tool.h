#pragma once

#include "app/services/editor/assistant_execution_context.h"
#include "bridge/handles/orvo_editor_handle.h"

/// What one of the engine's tools for the assistant answered.
struct EngineToolReply {
  Json result = Json::object();
  /// The tool couldn't be called so.
  std::optional<QString> error = {};
};

/// Calls such a tool. Throws what the engine throws, and JsonError for an answer of another form.
Task<EngineToolReply> callEngineTool(OrvoEditorHandle editor, QString toolCallId, QString name,
                                     Json arguments,
                                     std::shared_ptr<AssistantExecutionContext> assistant = {});
