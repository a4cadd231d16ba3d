#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/assistant/records/tool_execution.h"

/// What a reply did to the recording.
struct CompletedEdit {
  Q_GADGET
  QML_VALUE_TYPE(completedEdit)
  Q_PROPERTY(QString category MEMBER category)
  Q_PROPERTY(QString description MEMBER description)
  Q_PROPERTY(int number MEMBER number)
  /// The first of its category in the list.
  Q_PROPERTY(bool beginsGroup MEMBER beginsGroup)

 public:
  QString category;
  QString description;
  int number = 0;
  bool beginsGroup = false;
  bool operator==(const CompletedEdit&) const = default;
};

/// Numbered, by category, the categories in the order of their first edits.
QList<CompletedEdit> completedEdits(const QList<ToolExecution>& executions);
