/*
 * Makes the popovers of the timeline, which listen for keys while open and delete themselves once
 * closed. menu() fills one with a toolbar whose entries close the menu before they act; an entry
 * marked as a deletion is also what the delete keys do.
 */
#include "ui_kit/views/editor/timeline/menus/timeline_popover.h"

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toolbar/toolbar_items.h"
#include "ui_kit/window/window_services.h"

TimelinePopover::TimelinePopover(QQuickItem* timeline, QRectF place, Make make)
    : PickerPopover(timeline), make_(std::move(make)) {
  setTargetRect(place);
  setProperty("tapRegion", true);
  setProperty("heightFraction", 1);
  setProperty("margin", 8);
  offset_ = {0, -8};
  minimumWidth_ = 0;
  connect(this, &PickerPopover::closed, this, &QObject::deleteLater);
}

void TimelinePopover::show() {
  PickerPopover::show();
  // It may not have opened, and then it takes no keys.
  if (!isShown()) return;
  keys_ = WindowServices::of(window()).keys->addEarly([this](const QKeyEvent& key, bool typing) {
    // Between closing and being deleted it lets keys pass.
    if (!isShown() || key.type() != QEvent::KeyPress) return false;
    const bool closes = key.key() == Qt::Key_Escape;
    // While somebody types, these keys belong to the text.
    const bool deletes =
        deletion_ && !typing && (key.key() == Qt::Key_Delete || key.key() == Qt::Key_Backspace);
    if (closes) dismiss();
    // This doesn't close the popover by itself; a menu's entry does so in `choose`.
    if (deletes) deletion_();
    return closes || deletes;
  });
}

TimelinePopover* TimelinePopover::menu(QQuickItem* timeline, QRectF place,
                                       std::vector<TimelineAction> actions, bool horizontal,
                                       QStringList widthLabels) {
  // The content needs the popover itself, so make_ is set once it exists, before anything shows
  // it. It copies the actions, since the content is made after this returns.
  auto* popover = new TimelinePopover(timeline, place, {});
  popover->make_ = [=](QQuickItem* parent) -> QQuickItem* {
    QQmlComponent view(engineOf(parent->window()),
                       viewFile(QStringLiteral("Kit"), QStringLiteral("PopoverToolbar")));
    const auto layout = horizontal ? PopoverToolbarLayout::Horizontal : PopoverToolbarLayout::Vertical;
    auto* toolbar = qobject_cast<ToolbarItems*>(createView(
        view, parent,
        {{"layout", int(layout)}, {"enableIndexKeys", !horizontal}, {"minWidthLabels", widthLabels}}));
    if (!toolbar) return nullptr;
    QList<PopoverToolbarItem*> items;
    for (const TimelineAction& action : actions) {
      auto* item = new PopoverToolbarItem(toolbar);
      item->icon = action.icon;
      item->label = item->key = action.label;
      const auto choose = [popover, action] {
        const auto run = action.run;  // This function goes with the menu.
        // Closed first, as `run` may open another popover at the same place.
        popover->dismiss();
        run();
      };
      connect(item, &PopoverToolbarItem::triggered, popover, choose);
      // With several deletions, the last one gets the keys.
      if (action.isDeletion) popover->setDeletion(choose);
      items << item;
    }
    toolbar->setItems(items);
    return toolbar;
  };
  return popover;
}
