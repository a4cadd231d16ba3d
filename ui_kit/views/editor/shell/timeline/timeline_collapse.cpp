#include "ui_kit/views/editor/shell/timeline/timeline_collapse.h"

#include <algorithm>

#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/timeline/timeline_geometry.h"

namespace {

constexpr double flick = 250;

}  // namespace

TimelineCollapse::TimelineCollapse(QObject* parent) : QObject(parent) {
  slide_.setDuration(200);
  slide_.setEasingCurve(QEasingCurve::OutCubic);
  connect(&slide_, &QVariantAnimation::valueChanged, this,
          [this](const QVariant& value) { setProgress(value.toDouble()); });
}

void TimelineCollapse::setProgress(double progress) {
  if (std::exchange(progress_, progress) != progress) Q_EMIT progressChanged();
}

void TimelineCollapse::setExpanded(bool expanded) {
  if (std::exchange(expanded_, expanded) == expanded) return;
  slide_.stop();
  setProgress(expanded ? 1 : 0);
  Q_EMIT expandedChanged();
}

void TimelineCollapse::slideTo(bool expanded) {
  const double end = expanded ? 1 : 0;
  slide_.stop();
  if (Motion::instance().reduced()) {
    setProgress(end);
  } else {
    slide_.setStartValue(progress_);
    slide_.setEndValue(end);
    slide_.start();
  }
  if (std::exchange(expanded_, expanded) == expanded) return;
  Q_EMIT expandedChanged();
  Q_EMIT userExpanded(expanded);
}

void TimelineCollapse::beginDrag(double y) {
  slide_.stop();
  dragStart_ = progress_;
  dragStartY_ = y;
}

void TimelineCollapse::dragTo(double y) {
  setProgress(std::clamp(dragStart_ + (dragStartY_ - y) / TimelineGeometry::collapseDragTravel, 0.0, 1.0));
}

void TimelineCollapse::endDrag(double velocity) {
  slideTo(velocity < -flick ? true : velocity > flick ? false : progress_ >= 0.5);
}
