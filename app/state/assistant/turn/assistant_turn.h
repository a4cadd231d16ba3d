#pragma once

#include "app/state/assistant/editor_assistant_state.h"

class CompositionContext;

/// From something that the user says to the end of its reply. Whoever begins a turn, asks or answers in it,
/// stops or ends it says so here, together with the state that is published: what the panel shows of a turn
/// has no other source.
class AssistantTurn {
 public:
  enum class Stage {
    Idle,
    Working,   ///< The service thinks, or a tool runs.
    Asking,    ///< The user has to answer first.
    Stopping,  ///< Until the service and the running tool have let go.
    MovingOn,  ///< The same without a word of it: the user went on by themselves.
    Lost,      ///< With the connection. The stored conversation tells what became of it.
  };
  Stage stage() const { return stage_; }
  bool isIdle() const { return stage_ == Stage::Idle; }
  bool isStopping() const { return stage_ == Stage::Stopping || stage_ == Stage::MovingOn; }
  /// A message of the user is being answered on this connection.
  bool isInFlight() const { return stage_ == Stage::Working || stage_ == Stage::Asking; }

  void begin(EditorAssistantState& state);
  void execute(EditorAssistantState& state, const QString& toolName);
  void executed(EditorAssistantState& state);
  void ask(EditorAssistantState& state);
  /// Goes on with what the user has answered.
  void answer(EditorAssistantState& state);
  void end(EditorAssistantState& state);
  /// The message couldn't be sent.
  void fail(EditorAssistantState& state);

  /// `how`: Stopping or MovingOn. False when it stops already.
  bool stop(Stage how);
  void lose();

  bool breaksBeforeNextChunk = false;                ///< The reply's next piece begins a paragraph.
  std::optional<AskUserRequest> deferredAsk;         ///< Suggestions, shown when the reply has ended.
  std::shared_ptr<CompositionContext> compositions;  ///< Tools work on no other composition.

 private:
  void show(EditorAssistantState& state, Stage stage, ThinkingStep step);

  Stage stage_ = Stage::Idle;
};
