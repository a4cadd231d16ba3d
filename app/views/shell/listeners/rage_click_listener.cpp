/*
 * Hands a window's unsynthesized left mouse presses to a detector that reports each burst once,
 * and lets the events go on to the window.
 */
#include "app/views/shell/listeners/rage_click_listener.h"

#include <QLineF>
#include <QMouseEvent>

namespace {
constexpr int threshold = 5;
constexpr qint64 longest = 1000;
constexpr double radius = 24;
}  // namespace

void RageClickDetector::click(QPointF position, qint64 milliseconds) {
  // Time and distance are measured from the burst's first click: clicks at 0, 200, 400, 600 and
  // 800 ms report 5, a sixth at 900 ms only counts, and one at 1001 ms starts anew.
  if (count_ > 0 && milliseconds - firstTime_ <= longest &&
      QLineF(firstPosition_, position).length() <= radius) {
    if (++count_ == threshold) onRageClick_(count_);
    return;
  }
  firstPosition_ = position;
  firstTime_ = milliseconds;
  count_ = 1;
}

RageClickListener::RageClickListener(QWindow& window, std::function<void(int)> onRageClick)
    : detector_(std::move(onRageClick)) {
  window.installEventFilter(this);
}

bool RageClickListener::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::MouseButtonPress) return false;
  const auto& press = *static_cast<QMouseEvent*>(event);
  const bool isMouse = press.pointerType() == QPointingDevice::PointerType::Generic &&
                       press.source() == Qt::MouseEventNotSynthesized;
  if (isMouse && press.buttons() == Qt::LeftButton)
    detector_.click(press.globalPosition(), qint64(press.timestamp()));
  return false;
}
