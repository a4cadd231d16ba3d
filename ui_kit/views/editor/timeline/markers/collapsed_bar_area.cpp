/*
 * Turns presses, drags and hovering on the collapsed bar into seek requests and a time to show. It
 * never moves the playhead itself: positionSeconds is only read here, for the progress.
 */
#include "ui_kit/views/editor/timeline/markers/collapsed_bar_area.h"

#include <algorithm>
#include <cmath>

#include "core/values/time_format_utils.h"

namespace {

constexpr double thumbRadius = 6;

}  // namespace

CollapsedBarArea::CollapsedBarArea(QQuickItem* parent) : QQuickItem(parent) {
  setAcceptedMouseButtons(Qt::LeftButton);
  setAcceptHoverEvents(true);
  // The time and whether it shows also depend on the duration and on seekable.
  connect(this, &CollapsedBarArea::inputsChanged, this, &CollapsedBarArea::pointerChanged);
}

// At a width of 112, x = 56 gives 50 / 100 = 0.5. A bar no wider than the thumb gives 0 instead of
// dividing by zero.
double CollapsedBarArea::fractionForDx(double x, double width) {
  return width <= 2 * thumbRadius ? 0 : std::clamp((x - thumbRadius) / (width - 2 * thumbRadius), 0.0, 1.0);
}

double CollapsedBarArea::progress() const {
  const double share = positionSeconds_ / durationSeconds_;
  return durationSeconds_ > 0 && std::isfinite(share) ? std::clamp(share, 0.0, 1.0) : 0;
}

QString CollapsedBarArea::time() const { return TimeFormatUtils::formatAudioTime(secondsAt(pointerX_)); }

void CollapsedBarArea::point(double x, bool isHovered) {
  pointerX_ = std::clamp(x, 0.0, std::max(width(), 0.0));
  isHovered_ = isHovered;
  Q_EMIT pointerChanged();
}

void CollapsedBarArea::seekTo(double x) {
  if (isInteractive()) Q_EMIT seek(secondsAt(x));
}

void CollapsedBarArea::mousePressEvent(QMouseEvent* event) {
  setKeepMouseGrab(true);
  seekTo(event->position().x());
}

void CollapsedBarArea::mouseMoveEvent(QMouseEvent* event) {
  // Scrubbing starts with the first move; a mere press only seeks.
  if (!std::exchange(isScrubbing_, true)) Q_EMIT scrubStarted();
  seekTo(event->position().x());
  point(event->position().x(), contains(event->position()));
}

void CollapsedBarArea::endScrub() {
  setKeepMouseGrab(false);
  // Release and loss of the grab both lead here, and the exchange lets scrubEnded go out once.
  if (!std::exchange(isScrubbing_, false)) return;
  Q_EMIT scrubEnded();
  Q_EMIT pointerChanged();
}
