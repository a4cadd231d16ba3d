#pragma once

#include <QDateTime>
#include <QList>
#include <optional>

#include "core/values/json.h"

/// One tool call of a turn, as the chat shows it.
struct ToolExecution {
  QString id;  ///< The call's.
  QString name;
  std::optional<QString> displayName;
  Json args = Json::object();
  std::optional<Json> result;
  std::optional<QString> error;
  QDateTime startedAt;
  std::optional<QDateTime> completedAt;  ///< None while it runs.

  bool isRunning() const { return !completedAt; }
  bool hasSucceeded() const { return completedAt && !error; }
  /// It changed or proposed something in the recording.
  bool hasEdited() const {
    if (!result || !result->is_object()) return false;
    const auto group = result->find("group_id");
    const Json* groups = optionalArray(*result, "group_ids");
    return (group != result->end() && !group->is_null()) || (groups && !groups->empty());
  }
  bool operator==(const ToolExecution&) const = default;
};
