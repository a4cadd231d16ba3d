#include "ui_kit/window/hand.h"

#include <QMouseEvent>

namespace {
/// A hand that never rests trembles, or plays: it would keep everything away.
constexpr Clock::Milliseconds kLongestWay = 4 * Hand::kReaction;
}  // namespace

Hand::Hand(QObject* window, Clock& clock) : QObject(window), clock_(clock) {
  window->installEventFilter(this);
}

bool Hand::eventFilter(QObject*, QEvent* event) {
  const bool isPress = event->type() == QEvent::MouseButtonPress;
  if (!isPress && event->type() != QEvent::MouseMove && event->type() != QEvent::MouseButtonRelease)
    return false;
  const QPointF place = static_cast<QMouseEvent*>(event)->scenePosition();
  // A view that moves under a hand asks where that is.
  const bool isMoved = std::exchange(place_, place) != place;
  if (isPress) untilRest_.reset();  // It has arrived: the next way begins.
  if (isMoved || event->type() != QEvent::MouseMove) move();
  return false;
}

void Hand::move() {
  if (!untilRest_) setOut_ = clock_.elapsed();
  untilRest_ = clock_.startTimer(kReaction, [this] { rest(); });
  setFree(clock_.elapsed() - setOut_ >= kLongestWay.count());
}

void Hand::rest() {
  untilRest_.reset();
  isFree_ = true;
  Q_EMIT changed();  // Also after it has moved for too long: some look for what lies where a hand rests.
}

void Hand::setFree(bool isFree) {
  if (std::exchange(isFree_, isFree) != isFree) Q_EMIT changed();
}
