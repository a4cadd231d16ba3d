#include "ui_kit/views/overlay/overlay_surface.h"

#include <QQuickWindow>

#include "ui_kit/window/window_services.h"

namespace {

/// Rows and columns place their items with the next frame; a click may come before it.
void layOut(QQuickItem* item) {
  for (QQuickItem* child : item->childItems()) layOut(child);
  item->ensurePolished();
}

}  // namespace

OverlaySurface::OverlaySurface(QQuickWindow* window)
    : QQuickItem(WindowServices::of(window).overlay), focusedBefore_(window->activeFocusItem()) {
  setFlag(ItemIsFocusScope);
  setAcceptedMouseButtons(Qt::AllButtons);
  setAcceptHoverEvents(true);
  const auto fill = [this] {
    setSize(parentItem()->size());
    polish();
  };
  connect(parentItem(), &QQuickItem::widthChanged, this, fill);
  connect(parentItem(), &QQuickItem::heightChanged, this, fill);
  setSize(parentItem()->size());
}

OverlaySurface::~OverlaySurface() {
  if (!std::exchange(closed_, true)) Q_EMIT closed({});
}

OverlaySurface* OverlaySurface::around(const QQuickItem* item) {
  for (auto* at = const_cast<QQuickItem*>(item); at; at = at->parentItem())
    if (auto* surface = qobject_cast<OverlaySurface*>(at)) return surface;
  return nullptr;
}

void OverlaySurface::setContent(QQuickItem* content) {
  content_ = content;
  connect(content, &QQuickItem::implicitWidthChanged, this, &QQuickItem::polish);
  connect(content, &QQuickItem::implicitHeightChanged, this, &QQuickItem::polish);
  place();
  layOut(content);
  place();
}

bool OverlaySurface::holds(const QPointF& point) const {
  return content_ && content_->contains(mapToItem(content_, point));
}

void OverlaySurface::mousePressEvent(QMouseEvent* event) { pressedOutside_ = !holds(event->position()); }

void OverlaySurface::mouseReleaseEvent(QMouseEvent* event) {
  if (pressedOutside_ && !holds(event->position())) clickedOutside();
}

void OverlaySurface::close(const QVariant& answer) {
  if (std::exchange(closed_, true)) return;
  const QQuickItem* focused = window() ? window()->activeFocusItem() : nullptr;
  const bool hadFocus = focused && isAncestorOf(focused);
  setVisible(false);
  if (hadFocus && focusedBefore_ && focusedBefore_->isVisible())
    focusedBefore_->forceActiveFocus(Qt::PopupFocusReason);
  Q_EMIT closed(answer);
  deleteLater();
}
