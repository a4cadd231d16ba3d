#include "ui_kit/views/editor/shell/timeline/editor_zoom.h"

#include <algorithm>
#include <utility>

#include "ui_kit/views/editor/timeline/timeline_geometry.h"

double EditorZoom::width() const {
  return viewWidth_ - TimelineGeometry::leadingInset - TimelineGeometry::trailingInset;
}

TimelineZoomBounds EditorZoom::bounds() const {
  if (!(duration_ > 0) || !(width() > 0)) return {};
  const double min = width() / std::min(duration_, 3600.0);
  return {min, std::max(100.0, min)};
}

void EditorZoom::setDurationSeconds(double seconds) {
  const bool showedAll = hasBegun_ && !canZoomOut();
  if (std::exchange(duration_, seconds) == seconds) return;
  begin();
  if (seconds > 0) zoomTo(showedAll ? 0 : pixelsPerSecond_);
}

void EditorZoom::setViewWidth(double width) {
  const bool showedAll = hasBegun_ && !canZoomOut();
  if (std::exchange(viewWidth_, width) == width) return;
  begin();
  if (hasBegun_ && this->width() > 0) zoomTo(showedAll ? 0 : pixelsPerSecond_);
}

void EditorZoom::begin() {
  if (!hasBegun_ && duration_ > 0 && width() > 0) {
    hasBegun_ = true;
    pixelsPerSecond_ = initialTimelineZoom(bounds(), duration_, width());
  }
  Q_EMIT changed();
}

void EditorZoom::zoomTo(double pixelsPerSecond) {
  const TimelineZoomBounds between = bounds();
  const double wanted = std::clamp(pixelsPerSecond, between.min, between.max);
  if (std::exchange(pixelsPerSecond_, wanted) != wanted) Q_EMIT changed();
}
