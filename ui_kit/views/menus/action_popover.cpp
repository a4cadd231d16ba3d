/*
 * Runs a menu whose groups are flattened into one list. The view gets that list as entries() and
 * reports a choice to activate() by its index. show() copies items_ to shownItems_, so that an
 * index from an open menu keeps its meaning if the groups are replaced meanwhile. A submenu is
 * another ActionPopover, linked to its opener by parentMenu_.
 */
#include "ui_kit/views/menus/action_popover.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"

ActionPopover::ActionPopover(QObject* parent) : PickerPopover(parent) {
  alignment_ = TopLeft;
  offset_ = {0, 4};
  minimumWidth_ = 200;
  isMenu_ = true;
  connect(this, &PickerPopover::closed, this, &ActionPopover::closeSubmenu);
}

void ActionPopover::setGroups(ActionGroups groups) {
  items_.clear();
  inCheckedGroup_.clear();
  for (auto& group : groups) {
    // One checked entry among three sets the flag for all three, so the whole group gets the check
    // column.
    const bool checks = std::ranges::any_of(group, &ActionItem::isChecked);
    for (auto& item : group) {
      items_.push_back(std::move(item));
      inCheckedGroup_.push_back(checks);
    }
  }
  Q_EMIT groupsChanged();
}

void ActionPopover::setScriptGroups(const QJSValue& groups) {
  scriptGroups_ = groups;
  setGroups(ActionItem::groupsFrom(groups));
}

QVariantList ActionPopover::entries() const {
  QVariantList entries;
  for (size_t i = 0; i < items_.size(); i++) {
    const ActionItem& item = items_[i];
    entries << QVariant::fromValue(ActionEntry{
        item.icon, item.label, item.isDestructive, item.swatch, inCheckedGroup_[i], item.isChecked,
        !item.subItems.empty(), item.iconColor, item.enabled, item.disabledTooltip, item.shortcut});
  }
  return entries;
}

void ActionPopover::show() {
  if (isShown() || isEmpty()) return;
  shownItems_ = items_;
  // Has to come before the base class opens this menu, or the menu would count itself.
  baseStackDepth_ = shownCount();
  PickerPopover::show();
}

QQuickItem* ActionPopover::makeContent(QQuickItem* parent) {
  QQmlComponent view(engineOf(parent->window()), viewFile("Kit", "ActionPopoverContent"));
  return createView(view, parent, {{"popover", QVariant::fromValue(this)}, {"entries", entries()}});
}

void ActionPopover::activate(int index, QQuickItem* view) {
  if (!isShown() || index < 0 || index >= int(shownItems_.size())) return;
  // A copy, since the action runs after the menus have closed and a closed submenu is due for
  // deletion.
  const ActionItem item = shownItems_[index];
  if (!item.enabled) return;
  if (!item.subItems.empty()) return showSubmenu(item.subItems, view);
  ActionPopover* root = this;
  while (root->parentMenu_) root = root->parentMenu_;
  const int depth = root->baseStackDepth_;
  // Everything closes before the action runs, so a popover that the action opens isn't closed
  // along with the menu.
  root->dismiss();
  dismissAbove(depth);
  if (item.onTap) item.onTap();
}

void ActionPopover::showSubmenu(ActionGroups groups, QQuickItem* beside) {
  closeSubmenu();
  submenu_ = new ActionPopover(this);
  submenu_->parentMenu_ = this;
  submenu_->setGroups(std::move(groups));
  submenu_->setAnchor(beside);
  submenu_->alignment_ = CenterRight;
  submenu_->offset_ = {8, -4};
  // Not deleted directly, because the submenu is still emitting its signal at this point.
  connect(submenu_, &PickerPopover::closed, submenu_, &QObject::deleteLater);
  submenu_->show();
}

void ActionPopover::closeSubmenu() {
  if (submenu_) submenu_->dismiss();
}
