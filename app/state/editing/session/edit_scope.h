#pragma once

#include "app/services/editor/assistant_execution_context.h"
#include "app/state/editing/session/composition_context.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/waiting/cancellation.h"

/// For whom an operation works, and on which load of the recording. `EditSession::scope()` makes one; whoever
/// is given one hands it on to everything that it calls. Cheap to copy.
class EditScope {
 public:
  /// Its operations end with EditResult::Cancelled as soon as they can.
  Cancellation cancellation;
  /// The assistant's durable command that they belong to. Null for everything else: only then does an edit
  /// count as the user's.
  std::shared_ptr<AssistantExecutionContext> assistant;
  /// The assistant's turn. Null for the user's.
  std::shared_ptr<CompositionContext> compositions;

  /// It was asked for a while ago, as speech is that had to be made first.
  bool isLate = false;
  /// When it was asked for, by `Deeds::now()`: all that is done with one number is one step of the history.
  /// 0: each edit is one, and asked for when it is called.
  qint64 asked = 0;

  /// Then the assistant tells what became of it.
  bool isOfAssistant() const { return assistant || compositions; }
  /// Its edits come while the user does something else.
  bool arrives() const { return isLate || isOfAssistant(); }
  /// The recording was closed or loaded anew since.
  bool isOver() const { return !load_ || load_->isOver; }
  /// It runs in a turn of the EditQueue: its edits needn't wait for another one.
  bool holdsTurn() const { return turn_ && turn_->isRunning; }

 private:
  friend class EditSession;
  friend class EditQueue;
  /// One opening of the recording in the engine.
  struct Load {
    OrvoEditorHandle engine;
    bool isOver = false;
  };
  struct Turn {
    bool isRunning = true;
  };

  std::shared_ptr<const Load> load_;
  std::shared_ptr<const Turn> turn_;
};
