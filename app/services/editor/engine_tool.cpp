/*
 * Wraps a tool call in JSON, sends it to the engine and sorts the answer into result and error.
 */
#include "app/services/editor/engine_tool.h"

Task<EngineToolReply> callEngineTool(OrvoEditorHandle editor, QString toolCallId, QString name,
                                     Json arguments, std::shared_ptr<AssistantExecutionContext> assistant) {
  Json call = {{"tool_call_id", toolCallId}, {"tool_name", name}, {"arguments", std::move(arguments)}};
  // Has to come before toJsonText(), which fixes what the engine gets.
  if (assistant) assistant->addTo(call);
  const Json answer =
      parseJson((co_await editor.executeAssistantTool(QString::fromUtf8(toJsonText(call)))).toUtf8());
  if (!answer.is_object()) throw JsonError("the engine's answer is no object");
  if (assistant) assistant->observe(answer);

  EngineToolReply reply;
  // Absent and null both keep the empty object; a value of another type is left to
  // requiredObject() to refuse.
  if (answer.contains("result") && !answer["result"].is_null())
    reply.result = requiredObject(answer, "result");
  if (answer.contains("error") && !answer["error"].is_null()) reply.error = requiredString(answer, "error");
  co_return reply;
}
