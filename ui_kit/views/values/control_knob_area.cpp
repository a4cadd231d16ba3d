/*
 * Turns drags and keys into `changed` signals with values in hundredths. It never sets value_
 * itself: the owner has to answer by setting `value`, or the next key starts from the old one.
 */
#include "ui_kit/views/values/control_knob_area.h"

#include "ui_kit/views/accessible/slider_accessible.h"
#include "ui_kit/views/values/step_keys.h"

ControlKnobArea::ControlKnobArea(QQuickItem* parent) : QQuickItem(parent) {
  SliderAccessible::install(*this);
  setAcceptedMouseButtons(Qt::LeftButton);
  setActiveFocusOnTab(true);
}

void ControlKnobArea::mousePressEvent(QMouseEvent* event) {
  // Keeps a surrounding Flickable from taking over the drag.
  setKeepMouseGrab(true);
  dragged_ = value_;
  last_ = event->position();
}

void ControlKnobArea::mouseMoveEvent(QMouseEvent* event) {
  const QPointF moved = event->position() - last_;
  last_ = event->position();
  // Y grows downwards, hence the minus: 30 right and 10 up add 40 / 200 = 0.2. The sum stays
  // unrounded in dragged_, so small moves add up, and is clamped so that turning back from an end
  // works at once.
  dragged_ = std::clamp(dragged_ + (moved.x() - moved.y()) / 200, 0.0, 1.0);
  Q_EMIT changed(snap(dragged_));
}

void ControlKnobArea::keyPressEvent(QKeyEvent* event) {
  switch (stepKey(*event)) {
    case StepKey::None:
      return event->ignore();
    case StepKey::Decrease:
      return stepBy(-1);
    case StepKey::Increase:
      return stepBy(1);
    case StepKey::Minimum:
      Q_EMIT changed(0);
      return;
    case StepKey::Maximum:
      Q_EMIT changed(1);
      return;
  }
}
