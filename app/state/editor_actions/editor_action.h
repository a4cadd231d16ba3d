#pragma once

#include <any>
#include <functional>

#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/editor_actions/action_outcome.h"
#include "app/state/editor_actions/assistant_tool_deps.h"

/// For whom an action works.
struct ActionContext {
  std::shared_ptr<TranscriptEditCubit> editing;
  /// Its cancellation stops the action.
  EditScope scope;
  // Of a call of the assistant. Only "editor." actions do without it.
  QString toolCallId = {};
  std::shared_ptr<AssistantToolDeps> assistant = {};

  EditSession& session() const { return editing->session(); }
  const TranscriptEditState& state() const { return editing->state(); }
  bool isOpen() const { return session().isOpen() && !scope.isOver(); }
  bool isCancelRequested() const { return scope.cancellation.isCancelled(); }
  /// Ends the action as refused while no recording is open. Ask for it at each call.
  const OrvoEditorHandle& engine() const {
    if (!isOpen()) throw ActionEnded{ActionOutcome::refused(QStringLiteral("The editor is not ready."))};
    return session().engine(scope);
  }
  /// This context for what is done in the turn of an edit.
  ActionContext in(EditScope turn) const {
    ActionContext context = *this;
    context.scope = std::move(turn);
    return context;
  }
};

/// A durable command of the assistant has moved the project on itself: it may go on. It names words by their
/// units, which stay the same.
inline Task<> renewContext(ActionContext context) {
  if (context.scope.assistant)
    co_await context.scope.assistant->renew(context.engine(), context.editing->recordingId());
}

/// Runs `body(context)` as one edit, and as one step of the history: the words that it looks up stay where
/// they are until it ends.
template <class Body>
Task<ActionOutcome> inOneTurn(ActionContext context, Body body) {
  co_return co_await context.session().queue().run(context.scope, [&](EditScope turn) {
    turn.asked = context.session().deeds().now();
    return body(context.in(std::move(turn)));
  });
}

/// What an action does to the project.
enum class CommitPolicy {
  none,     ///< No unit changes.
  pending,  ///< It stages groups, which the user reviews.
  commit,   ///< It changes units at once.
  baked,    ///< It changes compositions, or how the whole recording sounds.
};

struct EditorActionSpec {
  CommitPolicy commitPolicy = CommitPolicy::none;
  /// The editor is busy with this once the action has run for 300 ms. Other actions leave it to what they
  /// call.
  std::optional<BusyReason> busyReason = {};
  /// It changes nothing at all.
  bool readOnly = false;
  /// It may run while the recording's audio is analysed.
  bool analysisExempt = false;
};

/// The arguments of a call as its action takes them, or why they can't be used.
struct ToolArguments {
  std::any value = {};
  std::optional<QString> error = {};
  std::optional<QString> retryHint = {};  ///< How to do it right.
};

/// One named operation of the editor.
struct EditorActionRegistration {
  const char* name;
  EditorActionSpec spec;
  /// The tool panel whose content it changes: "effects", "spatial", "mixer", "velmor" or none.
  const char* group = nullptr;
  /// Reads the arguments of a call of the assistant, whatever they are. Actions without it aren't offered to
  /// the assistant.
  std::function<ToolArguments(const Json& arguments, const AssistantToolDeps& assistant)> parser = {};
  /// Takes what the parser gave. May throw: run it through EditorActionRunner.
  std::function<Task<ActionOutcome>(ActionContext context, std::any argument)> run;
};
