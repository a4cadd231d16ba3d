#pragma once

#include "core/values/json.h"

/// What the engine's project was when the assistant last saw it, for one of its durable commands. The engine
/// refuses an edit of the command when the project has changed since then. Passed back as it came.
class AssistantExecutionContext {
 public:
  explicit AssistantExecutionContext(Json state) : state_(std::move(state)) {}

  /// For the engine's guarded operations.
  QString text() const { return QString::fromUtf8(toJsonText(state_)); }
  /// For the engine's tools: adds it to the call.
  void addTo(Json& call) const { call["expected_context"] = state_; }

  /// Takes over what an answer of the engine says in "execution_context".
  void observe(const Json& answer) {
    if (const Json* state = optionalObject(answer, "execution_context")) state_ = Json(*state);
  }
  /// Takes over an answer that is the context itself.
  void replace(Json state) { state_ = std::move(state); }

 private:
  Json state_;
};
