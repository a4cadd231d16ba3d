/*
 * Turns pointer and keys into gestures: changeStart, then `changed` for the values, then
 * changeEnd. Drags and runs of key presses share dragging_ and lastEmitted_; a run ends when
 * burst_ times out, a drag on release or when the grab is lost.
 */
#include "ui_kit/views/values/control_slider_area.h"

#include "ui_kit/views/accessible/slider_accessible.h"
#include "ui_kit/views/values/step_keys.h"

ControlSliderArea::ControlSliderArea(QQuickItem* parent) : QQuickItem(parent) {
  SliderAccessible::install(*this);
  setAcceptedMouseButtons(Qt::LeftButton);
  setActiveFocusOnTab(true);
  connect(&burst_, &QTimer::timeout, this, &ControlSliderArea::endGesture);
}

double ControlSliderArea::notch() const {
  return std::isnan(notch_) ? scale_.min + 0.8 * (scale_.max - scale_.min) : notch_;
}

void ControlSliderArea::setValue(double value) {
  if (value == value_) return;
  set(value_, value);
  Q_EMIT valueChanged();
}

void ControlSliderArea::beginGesture() {
  if (dragging_) return;
  lastEmitted_.reset();
  dragging_ = true;
  Q_EMIT draggingChanged();
  Q_EMIT changeStart(scale_.normalize(value_));
}

// Reads the last value before clearing it, as value_ may lag behind if the caller hasn't answered.
// Without a running gesture it does nothing, so it may be called more than once.
void ControlSliderArea::endGesture() {
  burst_.stop();
  if (!dragging_) return;
  const double last = current();
  lastEmitted_.reset();
  dragging_ = false;
  Q_EMIT draggingChanged();
  Q_EMIT changeEnd(last);
}

void ControlSliderArea::emitValue(double value) {
  if (!isEnabled()) return;
  const double snapped = scale_.normalize(value);
  // Later steps of the gesture start from this value, whether or not the caller has taken it over.
  if (dragging_) lastEmitted_ = snapped;
  Q_EMIT changed(snapped);
}

void ControlSliderArea::setFromPointer(double x) {
  if (width() <= 0) return;
  const double t = std::clamp(x / width(), 0.0, 1.0), travel = width() - handleWidth;
  // The reach is in pixels of the handle's travel. At a width of 220 the travel is 200, so a notch
  // at 0.8 catches positions from 0.77 to 0.83.
  const bool snaps = showNotch_ && std::abs(t - notchPosition()) * travel <= notchReach;
  emitValue(snaps ? notch() : scale_.valueAt(t));
}

void ControlSliderArea::bumpBurst() {
  beginGesture();
  burst_.step();
}

void ControlSliderArea::stepBy(int steps) {
  if (!isEnabled()) return;
  bumpBurst();
  emitValue(current() + steps * scale_.step);
}

void ControlSliderArea::mousePressEvent(QMouseEvent* event) {
  // Above the track the press is left to what lies behind.
  if (event->position().y() < height() - trackHeight) return event->ignore();
  setKeepMouseGrab(true);
  // The timer of an earlier key run would end the drag halfway.
  burst_.stop();
  beginGesture();
  setFromPointer(event->position().x());
}

void ControlSliderArea::mouseMoveEvent(QMouseEvent* event) {
  burst_.stop();
  beginGesture();  // Again after a key in the middle of the drag, which would end it.
  setFromPointer(event->position().x());
}

void ControlSliderArea::keyPressEvent(QKeyEvent* event) {
  const StepKey key = stepKey(*event);
  if (key == StepKey::None) {
    if (burst_.isActive()) endGesture();  // Ctrl+Z is for what was set.
    return event->ignore();
  }
  // The gesture has to begin before the value is emitted, or lastEmitted_ would stay empty and
  // changeStart would come after `changed`.
  bumpBurst();
  burst_.keyPressed();
  emitValue(key == StepKey::Minimum   ? scale_.min
            : key == StepKey::Maximum ? scale_.max
                                      : current() + (key == StepKey::Decrease ? -1 : 1) * scale_.step);
}

void ControlSliderArea::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  // A slider that is disabled or hidden may get no release any more, so the gesture ends here and
  // its last value is still reported.
  if ((change == ItemEnabledHasChanged || change == ItemVisibleHasChanged) && !value.boolValue) endGesture();
}
