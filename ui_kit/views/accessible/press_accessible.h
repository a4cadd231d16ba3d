#pragma once

#include "ui_kit/views/accessible/item_accessible.h"

class PressArea;

/// A clickable control for screen readers. Role, name and actions are those of its `Accessible` properties;
/// what Qt leaves out is that it can't be used now.
class PressAccessible : public ItemAccessible, public QAccessibleActionInterface {
 public:
  static void install();
  explicit PressAccessible(PressArea* area);

  void* interface_cast(QAccessible::InterfaceType type) override;
  QAccessible::Role role() const override;
  QAccessible::State state() const override;

  QStringList actionNames() const override;
  void doAction(const QString& name) override;
  QStringList keyBindingsForAction(const QString&) const override { return {}; }
};
