#pragma once

#include <QStringList>
#include <optional>

#include "app/state/editing/session/edit_plan.h"
#include "core/values/json.h"

enum class ActionOutcomeKind {
  applied,
  nothingToDo,  ///< There was nothing to change; `reason` says why.
  cancelled,
  blocked,  ///< Something else is missing first, for example music whose level could be set.
  refused,  ///< Not now.
  failed,   ///< `message` says what went wrong.
  read,     ///< `result` is the whole answer.
  ui,       ///< Something was shown to the user. `result` is the whole answer.
};

enum class AppliedChange { committed, staged };

/// What became of an editor action, and what the assistant is told of it.
struct ActionOutcome {
  ActionOutcomeKind kind = ActionOutcomeKind::applied;
  std::optional<AppliedChange> change = {};  ///< Of applied ones.
  /// Pending edits: those that it staged, or that it left behind when it was cancelled or failed.
  QStringList groupIds = {};
  QStringList unitIds = {};
  std::optional<QString> description = {};
  std::optional<QString> reason = {};
  std::optional<QString> message = {};
  bool leftStaged = false;
  /// The action's own answer. Its keys never take the place of those that every answer has.
  Json result = Json::object();

  static ActionOutcome committed(QString description, Json result = Json::object());
  /// Nothing to do when there are no groups.
  static ActionOutcome staged(QString description, QStringList groupIds, Json result = Json::object());
  static ActionOutcome nothingToDo(QString reason, Json result = Json::object());
  static ActionOutcome cancelled(Json result = Json::object());
  static ActionOutcome blocked(QString reason, Json result = Json::object());
  static ActionOutcome refused(QString reason, Json result = Json::object());
  static ActionOutcome failed(QString message, Json result = Json::object());
  static ActionOutcome read(Json result);
  static ActionOutcome ui(Json result);

  /// For the assistant's service.
  Json toWire() const;
};

/// Ends an action early, from wherever it is thrown.
struct ActionEnded : std::exception {
  explicit ActionEnded(ActionOutcome outcome) : outcome(std::move(outcome)) {}
  const char* what() const noexcept override { return "the action has ended"; }

  ActionOutcome outcome;
};

/// Without the keys that every answer has.
Json detailKeysOnly(const Json& result);

/// The texts for the ways in which an operation can end.
struct ResultTexts {
  QString description;  ///< It was done.
  QString label;        ///< Names the operation: "Setting the master gain".
  QString nothingToDo = QStringLiteral("Nothing to do");
};
ActionOutcome editResultOutcome(EditResult result, const ResultTexts& texts, Json payload = Json::object());

/// Goes on only when the edit was made, or had nothing to do. Throws what the engine threw; an edit that was
/// refused or cancelled ends the action.
void requireDone(const EditOutcome& edit);

/// 50 gives "50.0", and 0.25 "0.25".
QString decimalText(double value);
/// "-3.0 dB"
QString decibelText(double gainDb);
/// "+1.5 dB"
QString signedDecibelText(double gainDb);
