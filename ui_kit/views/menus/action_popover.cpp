#include "ui_kit/views/menus/action_popover.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"

ActionPopover::ActionPopover(QObject* parent) : PickerPopover(parent) {
  alignment_ = TopLeft;
  offset_ = {0, 4};
  minimumWidth_ = 200;
}

void ActionPopover::setGroups(ActionGroups groups) {
  items_.clear();
  inCheckedGroup_.clear();
  for (auto& group : groups) {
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
  if (!isSubmenu_) baseStackDepth_ = shownCount();
  PickerPopover::show();
}

QQuickItem* ActionPopover::makeContent(QQuickItem* parent) {
  QQmlComponent view(engineOf(parent->window()), viewFile("Kit", "ActionPopoverContent"));
  return createView(view, parent, {{"popover", QVariant::fromValue(this)}, {"entries", entries()}});
}

void ActionPopover::activate(int index, QQuickItem* view) {
  if (index < 0 || index >= int(items_.size()) || !items_[index].enabled) return;
  const ActionItem item = items_[index];
  if (item.subItems.empty()) {
    dismissAbove(baseStackDepth_);
    if (item.onTap) item.onTap();
    return;
  }
  auto* submenu = new ActionPopover(this);
  submenu->setGroups(item.subItems);
  submenu->setAnchor(view);
  submenu->alignment_ = CenterRight;
  submenu->offset_ = {8, -4};
  submenu->baseStackDepth_ = baseStackDepth_;
  submenu->isSubmenu_ = true;
  connect(submenu, &PickerPopover::closed, submenu, &QObject::deleteLater);
  submenu->show();
}
