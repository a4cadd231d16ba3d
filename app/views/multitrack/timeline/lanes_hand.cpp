/*
 * Turns wheel, pinch and middle-button input into calls on the viewport, which keeps the zoom and
 * the scroll position itself.
 */
#include "app/views/multitrack/timeline/lanes_hand.h"

#include <QNativeGestureEvent>

// Presses of other buttons aren't delivered here and reach the items below.
LanesHand::LanesHand(QQuickItem* parent) : QQuickItem(parent) { setAcceptedMouseButtons(Qt::MiddleButton); }

void LanesHand::wheelEvent(QWheelEvent* event) {
  bool isTaken = view_->wheel(*event, event->position().x());
  if (!isTaken && !lanesScroll_) {
    // An up or down scroll that the lanes have no use for pans the view instead.
    view_->pan(timelineWheelIntent(*event).delta);
    isTaken = true;
  }
  event->setAccepted(isTaken);
}

bool LanesHand::event(QEvent* event) {
  if (event->type() != QEvent::NativeGesture) return QQuickItem::event(event);
  const auto* gesture = static_cast<QNativeGestureEvent*>(event);
  if (gesture->gestureType() == Qt::BeginNativeGesture) {
    pinchScale_ = 1;
    view_->beginPinch();
  } else if (gesture->gestureType() == Qt::ZoomNativeGesture) {
    // Each event brings a relative step, while the viewport wants the scale since the start: two
    // steps of 0.1 give 1.21.
    pinchScale_ *= 1 + gesture->value();
    view_->pinch(pinchScale_, gesture->position().x());
  }
  return true;
}

void LanesHand::mousePressEvent(QMouseEvent* event) {
  if (event->buttons() != Qt::MiddleButton) return event->ignore();
  pulledFrom_ = event->position().x();
  view_->setPulling(true);
}

void LanesHand::mouseMoveEvent(QMouseEvent* event) {
  // From x 100 to 110 this pans by -10, so the content moves along with the hand.
  view_->pan(std::exchange(pulledFrom_, event->position().x()) - event->position().x());
}
