#pragma once

#include <QWheelEvent>
#include <optional>

#include "core/values/units.h"

enum class TimelineWheelAction { Zoom, Pan, Scroll };

/// What turning the wheel over a timeline asks for, and by how many pixels: down and right are positive.
struct TimelineWheelIntent {
  TimelineWheelAction action = TimelineWheelAction::Scroll;
  double delta = 0;

  bool operator==(const TimelineWheelIntent&) const = default;
};
TimelineWheelIntent timelineWheelIntent(const QWheelEvent& event);

/// Turns a stream of wheel movements into zoom steps: the first of a gesture steps at once, then one for
/// every 40 pixels. A pause or a turn back begins a new gesture.
class TimelineWheelZoom {
 public:
  /// +1 to zoom in, -1 to zoom out, 0 for nothing yet.
  int update(Milliseconds now, double delta);

 private:
  double accumulated_ = 0;
  int direction_ = 0;
  std::optional<Milliseconds> last_;
};

/// Turns the growing scale of a pinch into zoom steps, one for each further factor of 1.25.
class TimelinePinchZoom {
 public:
  /// `scale` counts from the gesture's start.
  int update(double scale);
  /// To be called when a pinch begins.
  void reset() { reference_ = 1; }

 private:
  double reference_ = 1;
};
