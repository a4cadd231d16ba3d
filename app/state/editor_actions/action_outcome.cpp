#include "app/state/editor_actions/action_outcome.h"

#include <QLocale>
#include <algorithm>
#include <array>

namespace {

constexpr std::array<std::string_view, 11> kWireKeys = {
    "status", "success",     "group_id", "group_ids",   "unit_ids", "accepted_group_ids",
    "staged", "description", "reason",   "left_staged", "message"};

const char* wireStatus(ActionOutcomeKind kind) {
  switch (kind) {
    case ActionOutcomeKind::applied:
      return "applied";
    case ActionOutcomeKind::nothingToDo:
      return "nothing_to_do";
    case ActionOutcomeKind::cancelled:
      return "cancelled";
    case ActionOutcomeKind::blocked:
    case ActionOutcomeKind::refused:
      return "blocked";
    default:
      return "failed";
  }
}

Json orNull(const std::optional<QString>& text) { return text ? Json(*text) : Json(); }

}  // namespace

ActionOutcome ActionOutcome::committed(QString description, Json result) {
  return {
      .change = AppliedChange::committed, .description = std::move(description), .result = std::move(result)};
}

ActionOutcome ActionOutcome::staged(QString description, QStringList groupIds, Json result) {
  if (groupIds.isEmpty()) return nothingToDo(QStringLiteral("Nothing was staged"), std::move(result));
  return {.change = AppliedChange::staged,
          .groupIds = std::move(groupIds),
          .description = std::move(description),
          .result = std::move(result)};
}

ActionOutcome ActionOutcome::nothingToDo(QString reason, Json result) {
  return {.kind = ActionOutcomeKind::nothingToDo, .reason = std::move(reason), .result = std::move(result)};
}

ActionOutcome ActionOutcome::cancelled(Json result) {
  return {.kind = ActionOutcomeKind::cancelled, .result = std::move(result)};
}

ActionOutcome ActionOutcome::blocked(QString reason, Json result) {
  return {.kind = ActionOutcomeKind::blocked, .reason = std::move(reason), .result = std::move(result)};
}

ActionOutcome ActionOutcome::refused(QString reason, Json result) {
  return {.kind = ActionOutcomeKind::refused, .reason = std::move(reason), .result = std::move(result)};
}

ActionOutcome ActionOutcome::failed(QString message, Json result) {
  return {.kind = ActionOutcomeKind::failed, .message = std::move(message), .result = std::move(result)};
}

ActionOutcome ActionOutcome::read(Json result) {
  return {.kind = ActionOutcomeKind::read, .result = std::move(result)};
}

ActionOutcome ActionOutcome::ui(Json result) {
  return {.kind = ActionOutcomeKind::ui, .result = std::move(result)};
}

Json ActionOutcome::toWire() const {
  if (kind == ActionOutcomeKind::read || kind == ActionOutcomeKind::ui) return result;
  const bool isApplied = kind == ActionOutcomeKind::applied;
  const bool isCancelled = kind == ActionOutcomeKind::cancelled;
  Json wire = detailKeysOnly(result);
  wire["status"] = wireStatus(kind);
  wire["success"] = isApplied;
  if (isApplied || !groupIds.isEmpty()) {
    wire["group_id"] = groupIds.isEmpty() ? Json() : Json(groupIds.first());
    wire["group_ids"] = groupIds;
  }
  if (isApplied) {
    wire["unit_ids"] = unitIds;
    wire["staged"] = change == AppliedChange::staged;
    wire["description"] = orNull(description);
  }
  if (reason) wire["reason"] = *reason;
  if (isCancelled) {
    wire["left_staged"] = leftStaged;
    if (description) wire["description"] = *description;
  }
  if (kind == ActionOutcomeKind::failed && !groupIds.isEmpty()) wire["left_staged"] = true;
  if (message) wire["message"] = *message;
  return wire;
}

Json detailKeysOnly(const Json& result) {
  Json details = Json::object();
  for (const auto& [key, value] : result.items())
    if (std::ranges::find(kWireKeys, key) == kWireKeys.end()) details[key] = value;
  return details;
}

ActionOutcome editResultOutcome(EditResult result, const ResultTexts& texts, Json payload) {
  switch (result) {
    case EditResult::Applied:
      return ActionOutcome::committed(texts.description, std::move(payload));
    case EditResult::NothingToDo:
      return ActionOutcome::nothingToDo(texts.nothingToDo, std::move(payload));
    case EditResult::Refused:
      return ActionOutcome::refused(
          texts.label +
              QStringLiteral(": the editor declined the change. It refuses edits while the audio analysis "
                             "pass is running and while another edit is in flight."),
          std::move(payload));
    case EditResult::Cancelled:
      return ActionOutcome::cancelled(std::move(payload));
    case EditResult::Failed:
      break;
  }
  return ActionOutcome::failed(texts.label + QStringLiteral(" failed in the editor."), std::move(payload));
}

void requireDone(const EditOutcome& edit) {
  if (edit.failure) std::rethrow_exception(edit.failure);
  if (edit.result == EditResult::Refused) throw ActionEnded{ActionOutcome::refused(edit.reason)};
  if (edit.result == EditResult::Cancelled) throw ActionEnded{ActionOutcome::cancelled()};
}

QString decimalText(double value) {
  const QString text = QString::number(value, 'f', QLocale::FloatingPointShortest);
  return text.contains(u'.') ? text : text + QStringLiteral(".0");
}

QString decibelText(double gainDb) { return QString::number(gainDb, 'f', 1) + QStringLiteral(" dB"); }

QString signedDecibelText(double gainDb) {
  return (gainDb > 0 ? QStringLiteral("+") : QString()) + decibelText(gainDb);
}
