#pragma once

/// How far a timeline can be zoomed, in pixels for a second.
struct TimelineZoomBounds {
  double min = 1;
  double max = 100;

  bool operator==(const TimelineZoomBounds&) const = default;
};

/// Where a zoom lies between its bounds, 0 to 100, on a logarithmic scale.
double timelineZoomPercent(const TimelineZoomBounds& bounds, double pixelsPerSecond);
double timelinePixelsPerSecondAtPercent(const TimelineZoomBounds& bounds, double percent);
/// A recording opens with its first five minutes across the view, a shorter one whole.
double initialTimelineZoom(const TimelineZoomBounds& bounds, double durationSeconds, double viewWidth);
