#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/assistant/records/ask_user.h"

/// Some of the things that the assistant can be asked for.
struct ActionCatalogSection {
  Q_GADGET
  QML_VALUE_TYPE(actionCatalogSection)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString questionId MEMBER questionId)
  Q_PROPERTY(QList<AskUserOption> options MEMBER options)

 public:
  QString title;
  QString icon;
  QString questionId;
  QList<AskUserOption> options;
  bool operator==(const ActionCatalogSection&) const = default;
};

/// Several questions give a section each; the options of a single one are sorted into known categories.
QList<ActionCatalogSection> actionCatalogSections(const std::optional<AskUserRequest>& catalog);
