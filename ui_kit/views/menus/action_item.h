#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QJSValue>
#include <functional>
#include <vector>

#include "ui_kit/views/buttons/orvo_shortcut.h"

struct ActionItem;
/// The entries of a menu, group by group.
using ActionGroups = std::vector<std::vector<ActionItem>>;

/// One entry of an action menu.
///
///   ActionGroups groups = {{{.icon = "edit", .label = "Rename", .onTap = [=] { rename(); }},
///                           {.icon = "trash", .label = "Delete", .isDestructive = true, .onTap = ...}}};
///
/// Views write the same as a list of lists of objects: `[[{ icon: "edit", label: "Rename", onTap: () => ...
/// }]]`.
struct ActionItem {
  QString icon = {};
  QString label = {};
  bool isDestructive = false;
  std::function<void()> onTap = {};
  /// A dot of this colour at the end of the entry.
  QColor swatch = {};
  bool isChecked = false;
  ActionGroups subItems = {};
  /// The label's colour when it isn't given.
  QColor iconColor = {};
  bool enabled = true;
  /// Says why the entry is disabled.
  QString disabledTooltip = {};
  OrvoShortcut shortcut = {};

  /// Reads the groups that a view or a state holder gave. A misspelt property is reported.
  static ActionGroups groupsFrom(const QJSValue& value);
};
Q_DECLARE_METATYPE(ActionGroups)

/// What a menu's view draws of one entry.
struct ActionEntry {
  Q_GADGET
  QML_VALUE_TYPE(actionEntry)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(bool destructive MEMBER destructive)
  Q_PROPERTY(QColor swatch MEMBER swatch)
  Q_PROPERTY(bool checkColumn MEMBER checkColumn)
  Q_PROPERTY(bool checked MEMBER checked)
  Q_PROPERTY(bool opensMenu MEMBER opensMenu)
  Q_PROPERTY(QColor iconColor MEMBER iconColor)
  Q_PROPERTY(bool enabled MEMBER enabled)
  Q_PROPERTY(QString disabledTooltip MEMBER disabledTooltip)
  Q_PROPERTY(OrvoShortcut shortcut MEMBER shortcut)

 public:
  QString icon, label;
  bool destructive = false;
  QColor swatch;
  bool checkColumn = false;
  bool checked = false;
  bool opensMenu = false;
  QColor iconColor;
  bool enabled = true;
  QString disabledTooltip;
  OrvoShortcut shortcut;
};
