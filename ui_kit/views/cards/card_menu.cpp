/*
 * Opens a row's menu at its button or at a point, through one popover that is made on first use
 * and then reused.
 */
#include "ui_kit/views/cards/card_menu.h"

#include "ui_kit/views/menus/action_popover.h"

bool CardMenu::isOffered() const {
  if (actions_.isVariant()) return !actions_.toVariant().value<ActionGroups>().empty();
  return actions_.isCallable() || actions_.property(QStringLiteral("length")).toInt() > 0;
}

bool CardMenu::isShown() const { return popover_ && popover_->isShown(); }

ActionPopover* CardMenu::popover() {
  if (popover_) return popover_;
  popover_ = new ActionPopover(this);
  connect(popover_, &PickerPopover::shownChanged, this, &CardMenu::shownChanged);
  return popover_;
}

void CardMenu::fill() {
  popover()->setGroups(ActionItem::groupsFrom(actions_.isCallable() ? actions_.call() : actions_));
}

void CardMenu::toggleBelow(QQuickItem* button) {
  // Entries are fetched only on opening. An open menu already has its popover, so the pointer used
  // below is set either way.
  if (!isShown()) fill();
  // Drops the point that an earlier openAt may have left.
  popover_->resetTargetRect();
  popover_->setAnchor(button);
  popover_->toggle();
}

void CardMenu::openAt(QQuickItem* card, QPointF place) {
  if (isShown()) popover_->dismiss();
  fill();
  popover_->setAnchor(card);
  popover_->setTargetRect({place, QSizeF()});
  popover_->show();
}
