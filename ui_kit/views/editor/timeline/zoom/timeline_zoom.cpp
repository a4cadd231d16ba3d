/*
 * Converts between a zoom and its logarithmic percentage, and picks the zoom a recording opens
 * with.
 */
#include "ui_kit/views/editor/timeline/zoom/timeline_zoom.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double openingSeconds = 300;

/// How many times the smallest zoom goes into the largest. None when there is nothing to choose.
double reach(const TimelineZoomBounds& bounds) {
  const double ratio = bounds.max / bounds.min;
  return std::isfinite(ratio) && ratio > 1 ? ratio : 0;
}

}  // namespace

double timelineZoomPercent(const TimelineZoomBounds& bounds, double pixelsPerSecond) {
  const double ratio = reach(bounds);
  // Written as a negation so that NaN ends here too, as zero does.
  if (ratio == 0 || !(pixelsPerSecond > 0)) return 0;
  return std::clamp(std::log(pixelsPerSecond / bounds.min) / std::log(ratio) * 100, 0.0, 100.0);
}

double timelinePixelsPerSecondAtPercent(const TimelineZoomBounds& bounds, double percent) {
  const double ratio = reach(bounds);
  if (ratio == 0) return bounds.min;
  const double share = std::clamp(percent / 100, 0.0, 1.0);
  return std::clamp(bounds.min * std::pow(ratio, share), bounds.min, bounds.max);
}

double initialTimelineZoom(const TimelineZoomBounds& bounds, double durationSeconds, double viewWidth) {
  if (!(durationSeconds > 0) || !(viewWidth > 0)) return bounds.min;
  // The smallest zoom is applied last and wins over the largest. With 1200 pixels, 600 seconds
  // count as 300 and give 4 pixels a second, before the bounds.
  return std::max(bounds.min, std::min(viewWidth / std::min(durationSeconds, openingSeconds), bounds.max));
}
