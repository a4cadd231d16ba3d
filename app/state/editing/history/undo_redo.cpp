#include "app/state/editing/history/undo_redo.h"

#include "app/services/editor/editor_undo_service.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/speakers.h"

bool UndoRedo::canUndo() const {
  return session_.state().history.canUndo() || corrections_.isRunning() || treatments_.canCallOffPlosives() ||
         speakers_.canTakeNameBack() ||
         session_.busy().has(BusyReason::separatingNoise);  // The undo waits for its step.
}
bool UndoRedo::canRedo() const { return session_.state().history.canRedo() || speakers_.canNameAgain(); }

Task<EditResult> UndoRedo::step(EditScope scope, UndoRedoEventType event) {
  const auto self = alive();
  const bool isRedo = event == UndoRedoEventType::Redo;
  bool isDone = false;  // Without a step.
  StateChange showEffects;
  const qint64 askedAt = session_.clock().elapsed();
  const quint64 seenVersion = pendingEdits_.seenWords().version();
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
        co_await effects_.flushMixSettings(turn.scope);  // What was turned last is the newest step.
        const HistoryState history = session_.state().history;
        const auto speech = corrections_.lastAt(askedAt);
        // What the assistant does ends what can be redone when it is there.
        if (isRedo && speech && !speech->isOfAssistant) co_return EditResult::NothingToDo;
        if (!isRedo && speech) corrections_.callOff(speech);
        const qint64 newest = history.newestKnownStep(seenVersion);
        isDone = !isRedo && speech;
        if (!isDone && !scope.isOfAssistant())
          isDone = isRedo ? co_await speakers_.nameAgain()
                          : treatments_.callOffPlosives(newest) || co_await speakers_.takeNameBack(newest);
        if (isDone) co_return EditResult::NothingToDo;
        const QList<EditorHistoryEntry>& steps = isRedo ? history.redoList : history.undoList;
        if (steps.isEmpty()) co_return EditResult::NothingToDo;
        if (!isRedo && !scope.isOfAssistant()) {
          // What they had seen when they asked for it, and what they had done themselves by then.
          if (newest == 0) co_return EditResult::NothingToDo;
          co_await session_.engine(turn.scope).undoStep(newest);
          pendingEdits_.noteUndone(scope, newest);
          showEffects = co_await effects_.read(turn.scope);
          co_return EditResult::Applied;
        }
        const HistoryChange change =
            co_await EditorUndoService::historyAction(session_.engine(turn.scope), isRedo, scope.assistant);
        if (!change.changed) co_return EditResult::NothingToDo;
        if (!isRedo) pendingEdits_.noteUndone(scope, steps.first().entryId);
        showEffects = co_await effects_.read(turn.scope);
        co_return EditResult::Applied;
      });
  if (scope.assistant && outcome.failure) std::rethrow_exception(outcome.failure);
  co_return isDone ? EditResult::Applied : outcome.result;
}
