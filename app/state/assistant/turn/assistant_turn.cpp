/*
 * Keeps the stage of a turn and publishes what the panel shows of it. Changes of stage go through
 * show, apart from stop and lose, which leave the published state as it is until a later call.
 * execute and executed change the tool's name and the thinking step but not the stage.
 */
#include "app/state/assistant/turn/assistant_turn.h"

void AssistantTurn::show(EditorAssistantState& state, Stage stage, ThinkingStep step) {
  stage_ = stage;
  state.isProcessing = stage == Stage::Working;
  state.thinkingStep = step;
}

void AssistantTurn::begin(EditorAssistantState& state) {
  breaksBeforeNextChunk = false;
  deferredAsk.reset();
  state.toolExecutions.clear();
  state.currentToolName.reset();
  show(state, Stage::Working, ThinkingStep::Thinking);
}

void AssistantTurn::execute(EditorAssistantState& state, const QString& toolName) {
  state.currentToolName = toolName;
  state.thinkingStep = ThinkingStep::Executing;
}

void AssistantTurn::executed(EditorAssistantState& state) {
  state.currentToolName.reset();
  state.thinkingStep = ThinkingStep::Thinking;
}

void AssistantTurn::ask(EditorAssistantState& state) {
  // Only a working turn becomes Asking. A question outside a turn leaves it Idle, and a stopping
  // turn goes on stopping.
  show(state, stage_ == Stage::Working ? Stage::Asking : stage_, ThinkingStep::Idle);
}

void AssistantTurn::answer(EditorAssistantState& state) {
  show(state, Stage::Working, ThinkingStep::Thinking);
}

void AssistantTurn::end(EditorAssistantState& state) {
  deferredAsk.reset();
  state.toolExecutions.clear();
  state.currentToolName.reset();
  show(state, Stage::Idle, ThinkingStep::Idle);
}

void AssistantTurn::fail(EditorAssistantState& state) { show(state, Stage::Idle, ThinkingStep::Error); }

bool AssistantTurn::stop(Stage how) {
  const bool isFirst = !isStopping();
  // Stopping overrides MovingOn but not the reverse. A second call returns false even when it
  // changes the stage.
  if (isFirst || how == Stage::Stopping) stage_ = how;
  return isFirst;
}

void AssistantTurn::lose() {
  if (!isIdle()) stage_ = Stage::Lost;
}
