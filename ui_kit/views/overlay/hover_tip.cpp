#include "ui_kit/views/overlay/hover_tip.h"

#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/window/window_services.h"

void HoverTip::hoverEnterEvent(QHoverEvent* event) {
  WindowServices::of(window()).overlay->pointerRests(this, {.text = text_, .maxWidth = maxWidth_});
  event->ignore();
}

void HoverTip::hoverLeaveEvent(QHoverEvent* event) {
  WindowServices::of(window()).overlay->pointerLeft(this);
  event->ignore();
}
