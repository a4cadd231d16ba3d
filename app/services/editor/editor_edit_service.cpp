/*
 * Turns loose places into one range for the engine's replace calls, and milliseconds into the
 * seconds the engine takes.
 */
#include "app/services/editor/editor_edit_service.h"

#include <algorithm>

#include "core/reports/logger.h"

Task<std::optional<quint64>> EditorEditService::replaceAtIndices(
    OrvoEditorHandle editor, QList<quint64> stateIndices, QString text, bool regenerateAudio,
    std::shared_ptr<AssistantExecutionContext> assistant) {
  if (stateIndices.isEmpty()) {
    AppLogger::warning(QStringLiteral("Replace: No state indices provided"));
    co_return std::nullopt;
  }
  // The range has no holes: 7, 3 and 5 give 3 to 7, so 4 and 6 are replaced too.
  const auto [first, last] = std::ranges::minmax(stateIndices);
  // Without an assistant the engine's answer is already the pending edit, and no context has to be
  // kept in step.
  if (!assistant)
    co_return co_await (regenerateAudio ? editor.replaceSentences(first, last, text)
                                        : editor.textOnlyReplace(first, last, text));

  const GuardedEdit edit =
      co_await (regenerateAudio ? editor.replaceSentencesGuarded(first, last, text, assistant->text())
                                : editor.textOnlyReplaceGuarded(first, last, text, assistant->text()));
  Json context = parseJson(edit.executionContext.toUtf8());
  // Checked before replace(), so the assistant keeps its former context when the answer has
  // another form.
  if (!context.is_object()) throw JsonError("the engine's answer is no object");
  assistant->replace(std::move(context));
  co_return edit.groupId;
}

Task<RecalibrationOutcome> EditorEditService::recalibrateTargetWord(OrvoEditorHandle editor,
                                                                    quint64 stateIndex, Milliseconds start,
                                                                    Milliseconds end) {
  return editor.recalibrateTargetWord(stateIndex, Seconds(start).count(), Seconds(end).count());
}
