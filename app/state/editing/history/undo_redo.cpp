#include "app/state/editing/history/undo_redo.h"

#include "app/services/editor/editor_undo_service.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"

Task<EditResult> UndoRedo::step(EditScope scope, UndoRedoEventType event) {
  const auto self = alive();
  const bool isRedo = event == UndoRedoEventType::Redo;
  std::optional<quint64> before;
  const auto outcome = co_await session_.edit(
      scope,
      {.name = isRedo ? "redoLastEdit" : "undoLastEdit",
       .publish = [=](TranscriptEditState& next) { next.history.lastUndoRedoEvent = event; }},
      [&](EditTurn turn) -> Task<EditResult> {
        const HistoryState history = session_.state().history;
        before = history.currentCommitId;
        const QList<EditorHistoryEntry>& steps = isRedo ? history.redoList : history.undoList;
        if (steps.isEmpty()) co_return EditResult::NothingToDo;
        const HistoryChange change =
            co_await EditorUndoService::historyAction(session_.engine(turn.scope), isRedo, scope.assistant);
        if (!change.changed) co_return EditResult::NothingToDo;
        if (!isRedo) pendingEdits_.noteUndone(scope, steps.first());
        co_return EditResult::Applied;
      });
  if (scope.assistant && outcome.failure) std::rethrow_exception(outcome.failure);
  if (outcome.result == EditResult::Applied)
    compositions_.showSwitch(
        before, isRedo ? QStringLiteral("Redone, jumped to ") : QStringLiteral("Undone, jumped to "),
        QStringLiteral("composition-switch"));
  co_return outcome.result;
}
