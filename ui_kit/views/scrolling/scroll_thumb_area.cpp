/*
 * Turns presses and drags on a scroll bar, and the wheel over a view, into scroll positions. The
 * thumb area only emits moved() with a position held within its range, and works out the thumb
 * from lengths and position. WheelScrolling instead filters the view's events and writes contentX
 * and contentY itself.
 */
#include "ui_kit/views/scrolling/scroll_thumb_area.h"

#include <QWheelEvent>
#include <algorithm>

namespace {

constexpr double shortestThumb = 32, pageShare = 0.8;

}  // namespace

ScrollThumbArea::ScrollThumbArea(QQuickItem* parent) : QQuickItem(parent) {
  setAcceptedMouseButtons(Qt::LeftButton);
  setAcceptHoverEvents(true);
  connect(this, &ScrollThumbArea::horizontalChanged, this, &ScrollThumbArea::thumbChanged);
  connect(this, &ScrollThumbArea::lengthsChanged, this, &ScrollThumbArea::thumbChanged);
}

double ScrollThumbArea::thumbLength() const {
  const double track = trackLength();
  if (contentLength_ <= viewLength_) return 0;
  // With a track of 200, a view of 100 and content of 1000, the share would be 20, so the thumb
  // gets 32. A track shorter than that limits it.
  return std::min(track, std::max(shortestThumb, track * viewLength_ / contentLength_));
}

double ScrollThumbArea::thumbStart() const {
  if (furthest() == 0) return 0;
  return (trackLength() - thumbLength()) * std::clamp(position_ / furthest(), 0., 1.);
}

void ScrollThumbArea::moveTo(double position) { Q_EMIT moved(std::clamp(position, 0., furthest())); }

void ScrollThumbArea::mousePressEvent(QMouseEvent* event) {
  const double at = along(event->position()) - thumbStart();
  if (at < 0) return moveTo(position_ - pageShare * viewLength_);
  if (at > thumbLength()) return moveTo(position_ + pageShare * viewLength_);
  setKeepMouseGrab(true);
  // Where within the thumb it was grabbed: drags subtract this, so the thumb doesn't jump to the
  // pointer. It is never negative here, and release() sets -1.
  grabbedAt_ = at;
  Q_EMIT draggingChanged();
}

void ScrollThumbArea::mouseMoveEvent(QMouseEvent* event) {
  const double room = trackLength() - thumbLength();
  // The reverse of thumbStart(): with 168 of free track, a thumb that starts at 84 means half of
  // furthest().
  if (dragging() && room > 0) moveTo((along(event->position()) - grabbedAt_) / room * furthest());
}

void ScrollThumbArea::release() {
  if (!dragging()) return;
  setKeepMouseGrab(false);
  grabbedAt_ = -1;
  Q_EMIT draggingChanged();
}

void ScrollThumbArea::setUnderPointer(bool underPointer) {
  if (underPointer == underPointer_) return;
  underPointer_ = underPointer;
  Q_EMIT underPointerChanged();
}

void ScrollThumbArea::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (now.size() != before.size()) Q_EMIT thumbChanged();
}

void WheelScrolling::setView(QQuickItem* view) {
  if (view == view_) return;
  if (view_) view_->removeEventFilter(this);
  view_ = view;
  if (view_) {
    // A Flickable that isn't interactive leaves the wheel alone, so only this filter moves it.
    view_->setProperty("interactive", false);
    view_->installEventFilter(this);
  }
  Q_EMIT viewChanged();
}

bool WheelScrolling::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Wheel) return false;
  auto* wheel = static_cast<QWheelEvent*>(event);
  if (wheel->modifiers() & Qt::ControlModifier) return false;
  const QPointF distance = distanceOf(*wheel);
  // What has no room left to move leaves the wheel to the view around it.
  const bool up = scroll(false, distance.y()), across = scroll(true, distance.x());
  // Both axes were tried before this: an `||` of the calls themselves would skip the second once
  // the first had moved.
  const bool used = up || across;
  if (used) Q_EMIT scrolled();
  event->setAccepted(used);
  return used;
}

bool WheelScrolling::scroll(bool horizontal, double distance) {
  if (distance == 0) return false;
  const auto read = [this](const char* name) { return view_->property(name).toDouble(); };
  const char* const place = horizontal ? "contentX" : "contentY";
  const double first =
      horizontal ? read("originX") - read("leftMargin") : read("originY") - read("topMargin");
  const double last = horizontal
                          ? read("originX") + read("contentWidth") + read("rightMargin") - view_->width()
                          : read("originY") + read("contentHeight") + read("bottomMargin") - view_->height();
  // Content of 100 in a view of 300 puts last at -200, before first. The larger of the two keeps
  // the range valid and the view at its beginning.
  const double now = read(place), next = std::clamp(now - distance, first, std::max(first, last));
  if (next == now) return false;
  view_->setProperty(place, next);
  return true;
}
