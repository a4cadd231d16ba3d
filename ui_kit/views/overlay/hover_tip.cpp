#include "ui_kit/views/overlay/hover_tip.h"

#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/window/window_services.h"

HoverTip::HoverTip(QQuickItem* parent) : QQuickItem(parent) {
  setAcceptHoverEvents(true);
  connect(this, &HoverTip::textChanged, this, [this] {
    if (isHovered_ && isVisible() && isEnabled()) explain({});
  });
}

void HoverTip::explain(std::optional<int> wait) {
  WindowServices::of(window()).overlay->pointerRests(
      this, {.text = text_, .maxWidth = maxWidth_, .above = above_, .wait = wait});
}

void HoverTip::hoverEnterEvent(QHoverEvent* event) {
  isHovered_ = true;
  explain({});
  event->ignore();
}

void HoverTip::hoverLeaveEvent(QHoverEvent* event) {
  isHovered_ = false;
  // Its view may have left the window, which took the tooltip away.
  if (window()) WindowServices::of(window()).overlay->pointerLeft(this);
  event->ignore();
}

void HoverTip::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  const bool isSwitch = change == ItemEnabledHasChanged || change == ItemVisibleHasChanged;
  // The pointer stays, but there is nothing to explain any more.
  if (isSwitch && !value.boolValue && window()) WindowServices::of(window()).overlay->pointerLeft(this);
}
