/*
 * Wraps the engine's undo and redo so that an empty history gives nothing instead of an exception.
 * historyAction() sends a user's step through undo() or redo(), and an assistant's step through a
 * JSON call that carries its context. getJournal() copies the engine's two lists into the app's
 * own entries.
 */
#include "app/services/editor/editor_undo_service.h"

#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_failures.h"

namespace {

/// Finding no step to take is an answer, not a failure.
Task<std::optional<quint64>> unlessNothing(Task<std::optional<quint64>> step, const char* nothing) {
  try {
    // Awaited inside the try, since the engine's exception comes out of the await.
    co_return co_await step;
  } catch (const EngineException& error) {
    // Every other failure goes on to the caller unchanged.
    if (!isFailure(error, nothing)) throw;
  }
  co_return std::nullopt;
}

QList<EditorHistoryEntry> entriesFrom(const WireList<HistoryEntryFfi>& entries) {
  QList<EditorHistoryEntry> result;
  result.reserve(entries.size());
  for (const HistoryEntryFfi& entry : entries) result.append({entry.kind, entry.count, entry.entryId});
  return result;
}

std::optional<quint64> numberIn(const std::optional<QString>& text) {
  bool isNumber = false;
  // The flag stays false for absent text, letters and overflow, so "42" gives 42 and "abc" gives
  // nothing.
  const quint64 number = text.value_or(QString()).toULongLong(&isNumber);
  return isNumber ? std::optional(number) : std::nullopt;
}

}  // namespace

Task<std::optional<quint64>> EditorUndoService::undo(OrvoEditorHandle editor) {
  return unlessNothing(editor.undo(), kNothingToUndo);
}

Task<std::optional<quint64>> EditorUndoService::redo(OrvoEditorHandle editor) {
  return unlessNothing(editor.redo(), kNothingToRedo);
}

Task<HistoryChange> EditorUndoService::historyAction(OrvoEditorHandle editor, bool isRedo,
                                                     std::shared_ptr<AssistantExecutionContext> assistant) {
  if (!assistant) co_return HistoryChange{true, co_await (isRedo ? redo(editor) : undo(editor))};

  const Json answer = parseJson((co_await editor.assistantHistoryAction(isRedo, assistant->text())).toUtf8());
  if (!answer.is_object()) throw JsonError("the engine's answer is no object");
  // Observed before the fields are read, but only once the answer is known to be an object.
  assistant->observe(answer);
  // An answer without "changed" counts as no change.
  co_return HistoryChange{optionalBool(answer, "changed").value_or(false),
                          numberIn(optionalString(answer, "commit_id"))};
}

Task<HistoryLists> EditorUndoService::getJournal(OrvoEditorHandle editor) {
  const HistoryJournalFfi journal = co_await editor.getHistoryJournal();
  co_return HistoryLists{entriesFrom(journal.undoEntries), entriesFrom(journal.redoEntries)};
}
