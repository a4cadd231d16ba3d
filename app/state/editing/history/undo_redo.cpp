/*
 * Undoes and redoes by following the session's deeds, of which some have a step in the engine's
 * history and others, with step 0, have none. Inside the session's edit, step() picks the deed,
 * lets takeStep() move the engine if there is a step, and only then changes the deeds, so they
 * stay as they were when the engine has nothing to change.
 */
#include "app/state/editing/history/undo_redo.h"

#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/sound/effects.h"

bool UndoRedo::canUndo() const {
  return session_.deeds().last(pendingEdits_.seenWords().version(), session_.clock().elapsed()) ||
         session_.busy().has(BusyReason::separatingNoise);  // The undo waits for its step.
}

Task<EditResult> UndoRedo::step(EditScope scope, UndoRedoEventType event) {
  const auto self = alive();
  const bool isRedo = event == UndoRedoEventType::Redo;
  bool isDone = false;  // Without a step.
  StateChange showEffects;
  // Taken before the edit can wait, so that the deed to undo is chosen by what was seen when the
  // undo was asked for.
  const qint64 asked = session_.deeds().now(), time = session_.clock().elapsed();
  const quint64 seenVersion =
      (scope.isOfAssistant() ? session_.state().transcript : pendingEdits_.seenWords()).version();
  const auto outcome = co_await session_.edit(
      scope,
      {.name = isRedo ? "redoLastEdit" : "undoLastEdit",
       .failure =
           isRedo ? QStringLiteral("Couldn't redo this edit") : QStringLiteral("Couldn't undo this edit"),
       .composition = isRedo ? CompositionChange::Redone : CompositionChange::Undone,
       .publish =
           [&](TranscriptEditState& next) {
             next.history.lastUndoRedoEvent = event;
             ++next.sound.mixVersion;
             if (showEffects) showEffects(next);
           }},
      [&](EditTurn turn) -> Task<EditResult> {
        co_await effects_.flushMixSettings(turn.scope);  // What was turned last is the newest thing.
        Deeds& deeds = session_.deeds();
        const auto deed = isRedo ? deeds.next() : deeds.last(seenVersion, time);
        // Step 0 skips the engine altogether.
        if (!deed || (deed->step != 0 && !co_await takeStep(turn, isRedo, deed->step)))
          co_return EditResult::NothingToDo;
        isDone = deed->step == 0;
        co_await deeds.change(*deed, asked);
        if (!isDone) showEffects = co_await effects_.read(turn.scope);
        co_return EditResult::Applied;
      });
  // The assistant gets the failure as an exception, others only the result.
  if (scope.assistant && outcome.failure) std::rethrow_exception(outcome.failure);
  co_return isDone ? EditResult::Applied : outcome.result;
}

Task<bool> UndoRedo::takeStep(EditTurn turn, bool isRedo, qint64 step) {
  const OrvoEditorHandle& engine = session_.engine(turn.scope);
  // Only an undo by the user names its step; a redo, or anything by the assistant, uses the
  // engine's own history action, which may report that nothing changed.
  if (!isRedo && !turn.scope.assistant)
    co_await engine.undoStep(step);
  else if (!(co_await EditorUndoService::historyAction(engine, isRedo, turn.scope.assistant)).changed)
    co_return false;
  if (!isRedo) pendingEdits_.noteUndone(turn.scope, step);
  co_return true;
}
