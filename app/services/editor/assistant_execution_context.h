#pragma once

#include "bridge/handles/orvo_editor_handle.h"
#include "core/values/json.h"
#include "core/waiting/task.h"

/// What the engine's project was when the assistant last saw it, for one of its durable commands. The engine
/// refuses an edit of the command when the project has changed since then. Passed back as it came.
class AssistantExecutionContext {
 public:
  /// Not binding: the engine's tools find what the command is about wherever it is by then.
  explicit AssistantExecutionContext(Json state, bool isBinding = true)
      : state_(std::move(state)), isBinding_(isBinding) {}

  /// For the engine's guarded operations.
  QString text() const { return QString::fromUtf8(toJsonText(state_)); }
  /// For the engine's tools: adds it to the call.
  void addTo(Json& call) const {
    if (isBinding_) call["expected_context"] = state_;
  }

  /// Takes over what an answer of the engine says in "execution_context".
  void observe(const Json& answer) {
    if (const Json* state = optionalObject(answer, "execution_context")) state_ = Json(*state);
  }
  /// Takes over an answer that is the context itself.
  void replace(Json state) { state_ = std::move(state); }
  /// Takes what the project is now as seen.
  Task<> renew(OrvoEditorHandle engine, QString recordingId) {
    const Json request = {{"action", "context"}, {"recording_id", recordingId}};
    replace(parseJson((co_await engine.assistantCommand(QString::fromUtf8(toJsonText(request)))).toUtf8()));
  }

 private:
  Json state_;
  const bool isBinding_;
};
