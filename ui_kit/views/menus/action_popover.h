#pragma once

#include "ui_kit/views/menus/action_item.h"
#include "ui_kit/views/overlay/picker_popover.h"

/// The context and overflow menu. Choosing an entry closes the menu with its submenus and what they were
/// opened from, then runs the entry's action. An open menu keeps the entries that it opened with.
class ActionPopover : public PickerPopover {
  Q_OBJECT
  QML_ELEMENT
  /// ActionGroups, or the same as a list of lists of objects.
  Q_PROPERTY(QJSValue groups READ scriptGroups WRITE setScriptGroups NOTIFY groupsChanged)
  Q_PROPERTY(bool empty READ isEmpty NOTIFY groupsChanged)
  Q_PROPERTY(QVariantList entries READ entries NOTIFY groupsChanged)

 public:
  explicit ActionPopover(QObject* parent = nullptr);
  ~ActionPopover() override { dismiss(); }

  void setGroups(ActionGroups groups);
  bool isEmpty() const { return items_.empty(); }
  void show() override;

  /// Chooses the entry at this place, as a click does; `view` is where its submenu opens.
  Q_INVOKABLE void activate(int index, QQuickItem* view);

 Q_SIGNALS:
  void groupsChanged();

 protected:
  QQuickItem* makeContent(QQuickItem* parent) override;

 private:
  QJSValue scriptGroups() const { return scriptGroups_; }
  void setScriptGroups(const QJSValue& groups);
  QVariantList entries() const;
  void showSubmenu(ActionGroups groups, QQuickItem* beside);
  void closeSubmenu();

  QJSValue scriptGroups_;
  std::vector<ActionItem> items_;
  std::vector<bool> inCheckedGroup_;
  std::vector<ActionItem> shownItems_;
  int baseStackDepth_ = 0;  // How many popovers were open before this menu.
  ActionPopover* parentMenu_ = nullptr;
  QPointer<ActionPopover> submenu_;
};
