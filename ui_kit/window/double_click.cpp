/*
 * Watches the mouse events of a window and swallows the second press of a double click when the
 * item that took the first has been hidden or destroyed. A release records the taker, since by
 * then the grab is settled; the next press compares time and place with the last one and decides.
 * The double click event that follows a swallowed press is swallowed too.
 */
#include "ui_kit/window/double_click.h"

#include <QGuiApplication>
#include <QStyleHints>
#include <algorithm>

namespace {

/// What has taken the press that ends with this event, if a view has.
std::optional<QPointer<QQuickItem>> takerOf(QMouseEvent& release) {
  QObject* taker = release.exclusiveGrabber(release.point(0));
  // A pointer handler belongs to its item.
  while (taker && !qobject_cast<QQuickItem*>(taker)) taker = taker->parent();
  if (!taker) return {};
  return qobject_cast<QQuickItem*>(taker);
}

}  // namespace

bool DoubleClick::isSecondPress(const QQuickWindow& window) {
  const auto* presses = window.findChild<DoubleClick*>({}, Qt::FindDirectChildrenOnly);
  return presses && presses->isSecond_;
}

bool DoubleClick::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::MouseButtonRelease && !isTaken_)
    pressed_ = takerOf(*static_cast<QMouseEvent*>(event));
  if (event->type() == QEvent::MouseButtonPress) {
    const auto& press = *static_cast<QMouseEvent*>(event);
    isSecond_ = repeatsLast(press);
    lastTime_ = press.timestamp();
    lastPlace_ = press.scenePosition();
    // An empty pressed_ means that no view took the press; one that holds a null pointer means
    // that its item is gone. Only the latter, or a hidden item, makes the second press void.
    isTaken_ = isSecond_ && pressed_ && !(*pressed_ && (*pressed_)->isVisible());
    if (!isTaken_) pressed_.reset();
    return isTaken_;
  }
  // It follows its own press.
  return event->type() == QEvent::MouseButtonDblClick && isTaken_;
}

bool DoubleClick::repeatsLast(const QMouseEvent& press) const {
  const QStyleHints& hints = *QGuiApplication::styleHints();
  const QPointF way = press.scenePosition() - lastPlace_;
  return press.timestamp() - lastTime_ < quint64(hints.mouseDoubleClickInterval()) &&
         std::max(std::abs(way.x()), std::abs(way.y())) < hints.mouseDoubleClickDistance();
}
