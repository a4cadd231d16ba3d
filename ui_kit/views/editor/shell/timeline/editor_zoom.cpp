#include "ui_kit/views/editor/shell/timeline/editor_zoom.h"

#include <algorithm>
#include <utility>

TimelineZoomBounds EditorZoom::bounds() const {
  if (!(duration_ > 0) || !(width_ > 0)) return {};
  const double min = width_ / std::min(duration_, 3600.0);
  return {min, std::max(100.0, min)};
}

void EditorZoom::setDurationSeconds(double seconds) {
  if (std::exchange(duration_, seconds) != seconds) begin();
}

void EditorZoom::setWindowWidth(double width) {
  if (std::exchange(width_, width) != width) begin();
}

void EditorZoom::begin() {
  if (!hasBegun_ && duration_ > 0 && width_ > 0) {
    hasBegun_ = true;
    pixelsPerSecond_ = initialTimelineZoom(bounds(), duration_, width_);
  }
  Q_EMIT changed();
}

void EditorZoom::zoomTo(double pixelsPerSecond) {
  const TimelineZoomBounds between = bounds();
  const double wanted = std::clamp(pixelsPerSecond, between.min, between.max);
  if (std::exchange(pixelsPerSecond_, wanted) != wanted) Q_EMIT changed();
}
