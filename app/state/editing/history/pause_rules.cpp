/*
 * Previews and proposes the shortening of long pauses through two engine tools that get their
 * arguments from the same rule. The preview calls the engine directly and turns a thrown error
 * into an empty answer, while the proposal runs inside the session's edit and throws on a tool's
 * error or an unknown status. An applied proposal leads to the first pending group being selected,
 * but only if nothing was pending before.
 */
#include "app/state/editing/history/pause_rules.h"

#include "app/services/editor/engine_tool.h"
#include "app/state/editing/history/pending_edits.h"
#include "core/reports/logger.h"

namespace {

EditResult outcomeOf(const EngineToolReply& reply) {
  if (reply.error) throw std::runtime_error(reply.error->toStdString());
  const QString status = optionalString(reply.result, "status").value_or(QString());
  if (status == u"applied") return EditResult::Applied;
  if (status == u"nothing_to_do") return EditResult::NothingToDo;
  if (status == u"blocked") return EditResult::Refused;
  if (status == u"cancelled") return EditResult::Cancelled;
  // An unknown or missing status counts as a failure. The tool's message is preferred as the text,
  // then the status itself.
  throw std::runtime_error(optionalString(reply.result, "message").value_or(status).toStdString());
}

}  // namespace

// Unset options are left out, not sent as null: a rule of 500 ms with a target of 200 ms gives
// just longer_than_ms and target_duration_ms.
Json PauseRule::toArguments() const {
  Json arguments = {{"longer_than_ms", longerThanMs}};
  if (targetDurationMs) arguments["target_duration_ms"] = *targetDurationMs;
  if (shortenByPercent) arguments["shorten_by_percent"] = *shortenByPercent;
  return arguments;
}

Task<std::optional<PauseRulePreview>> PauseRules::previewShortenPauses(EditScope scope, PauseRule rule) {
  const auto self = alive();
  if (!session_.isOpen()) co_return std::nullopt;
  try {
    const EngineToolReply reply =
        co_await callEngineTool(session_.engine(scope), QStringLiteral("repair.preview_shorten_pauses"),
                                QStringLiteral("preview_shorten_pauses"), rule.toArguments());
    const auto count = optionalInt(reply.result, "pause_count");
    const auto removed = optionalInt(reply.result, "removed_ms");
    // Both numbers must be there or the preview is empty; a missing sounding_count alone reads as
    // 0.
    if (count && removed)
      co_return PauseRulePreview{*count, *removed, optionalInt(reply.result, "sounding_count").value_or(0)};
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("previewShortenPauses failed"), error);
  }
  co_return std::nullopt;
}

Task<EditResult> PauseRules::shortenPauses(EditScope scope, PauseRule rule) {
  const auto self = alive();
  bool isFirst = false;
  const auto outcome = co_await session_.edit(
      scope,
      {.name = "shortenPauses",
       .needs = EditNeeds::Alone,
       .feature = QStringLiteral("shorten_pauses"),
       .failure = QStringLiteral("Couldn't shorten pauses")},
      [&](EditTurn turn) -> Task<EditResult> {
        // Read before the tool runs, since its own groups would make the flag true afterwards.
        isFirst = !session_.state().history.hasPendingEdits;
        co_return outcomeOf(co_await callEngineTool(
            session_.engine(turn.scope), QStringLiteral("repair.shorten_pauses"),
            QStringLiteral("shorten_pauses"), rule.toArguments(), turn.scope.assistant));
      });
  if (outcome.result == EditResult::Applied && isFirst) pendingEdits_.selectFirstGroup();
  co_return outcome.result;
}
