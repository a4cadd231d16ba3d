/*
 * Sorts wheel events into zooming, panning and scrolling, and turns wheel distances and pinch
 * scales into single zoom steps that depend on the movements before.
 */
#include "ui_kit/views/editor/timeline/zoom/timeline_wheel.h"

#include <cmath>
#include <utility>

#include "ui_kit/views/scrolling/scroll_thumb_area.h"

namespace {

constexpr Milliseconds gesturePause{150};
constexpr double stepDistance = 40, pinchStep = 1.25;

}  // namespace

TimelineWheelIntent timelineWheelIntent(const QWheelEvent& event) {
  QPointF distance = WheelScrolling::distanceOf(event);
  // With Alt held, the windowing system has turned the wheel by a quarter.
  if (event.modifiers() & Qt::AltModifier) distance = distance.transposed();
  // The signs turn here, so that down and right become positive. A tie between the axes counts as
  // vertical.
  const double dx = -distance.x(), dy = -distance.y();
  const bool zooms = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier);
  if (zooms && dy != 0 && std::abs(dy) >= std::abs(dx)) return {TimelineWheelAction::Zoom, dy};
  if (std::abs(dx) > std::abs(dy)) return {TimelineWheelAction::Pan, dx};
  if (!(event.modifiers() & Qt::ShiftModifier) || dy == 0) return {TimelineWheelAction::Scroll, dy};
  return {TimelineWheelAction::Pan, dy};
}

int TimelineWheelZoom::update(Milliseconds now, double delta) {
  if (delta == 0 || !std::isfinite(delta)) return 0;
  // Noted even when no step follows, so a pause counts from the last movement.
  const auto before = std::exchange(last_, now);
  const int direction = delta < 0 ? 1 : -1;
  if (!before || now - *before > gesturePause || direction != direction_) {
    direction_ = direction;
    accumulated_ = 0;
    return direction;
  }
  accumulated_ += std::abs(delta);
  if (accumulated_ < stepDistance) return 0;
  // What exceeds 40 pixels is dropped: one movement of 100 gives one step.
  accumulated_ = 0;
  return direction;
}

int TimelinePinchZoom::update(double scale) {
  if (!(scale > 0) || !std::isfinite(scale)) return 0;
  const double steps = std::log(scale / reference_) / std::log(pinchStep);
  if (std::abs(steps) < 1) return 0;
  // The reference moves by one step a call, so after 1.25 the next step in needs 1.5625.
  reference_ *= steps > 0 ? pinchStep : 1 / pinchStep;
  return steps > 0 ? 1 : -1;
}
