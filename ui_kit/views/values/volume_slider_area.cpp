/*
 * Turns pointer, wheel and key input into one running change of a value from 0 to 1. `held_` is
 * the state they share: begin() fills it with the present position, set() moves it, and commit()
 * empties it and hands out the last value. tellPosition() follows each of these and setValue(),
 * and compares with what was told before. A run of steps has no release to end it, so the timeout
 * of `burst_` commits it.
 */
#include "ui_kit/views/values/volume_slider_area.h"

#include "ui_kit/views/accessible/slider_accessible.h"
#include "ui_kit/views/values/step_keys.h"

namespace {
constexpr double kNotchReach = 3.5;  // Pixels to both sides.
}

VolumeSliderArea::VolumeSliderArea(QQuickItem* parent) : QQuickItem(parent) {
  SliderAccessible::install(*this);
  setAcceptedMouseButtons(Qt::LeftButton);
  setActiveFocusOnTab(true);
  connect(&burst_, &QTimer::timeout, this, &VolumeSliderArea::commit);
}

void VolumeSliderArea::setValue(double value) {
  if (std::exchange(value_, value) != value) tellPosition();
}

void VolumeSliderArea::tellPosition() {
  constexpr double unheard = 1e-4;  // Who stores the value may round it.
  Q_EMIT positionChanged();
  if (std::abs(std::exchange(told_, position()) - position()) > unheard) Q_EMIT valueChanged();
}

void VolumeSliderArea::begin() {
  // Stopped even when a change is running, so that the timeout of earlier steps cannot cut off a
  // drag.
  burst_.stop();
  if (held_) return;
  held_ = position();
  tellPosition();
  Q_EMIT changeStart();
}

void VolumeSliderArea::set(double value) {
  held_ = std::clamp(value, 0.0, 1.0);
  tellPosition();
  Q_EMIT changed(*held_);
}

void VolumeSliderArea::commit() {
  burst_.stop();
  if (!held_) return;
  const double last = *held_;
  held_.reset();
  // Comes before tellPosition(): if the receiver stores the value here, the position is again the
  // one already told, and no second valueChanged follows.
  Q_EMIT changeEnd(last);
  tellPosition();
}

void VolumeSliderArea::stepBy(int steps) {
  if (!isEnabled()) return;
  begin();
  const double from = position(), to = from + steps * step_;
  const auto isNotch = [this](double place) { return std::abs(place - notch_) < 1e-6; };
  // With a notch at 0.5 and a step of 0.2, a step from 0.4 stops at 0.5, and the next one goes on
  // to 0.7. A NaN notch fails these comparisons, so `to` stays as it is.
  const bool leaps = !isNotch(from) && (from < notch_) != (to < notch_);
  set(leaps || isNotch(to) ? notch_ : to);
  burst_.step();
}

void VolumeSliderArea::setFromPointer(QPointF at) {
  const double length = axis_ == Qt::Horizontal ? width() : height();
  const double along = axis_ == Qt::Horizontal ? at.x() : length - at.y();
  // Six pixels at each end are margin: in a length of 112, pixel 56 is 0.5, and a notch there
  // catches from 52.5 to 59.5.
  const double way = length - 12, place = (along - 6) / way;
  if (way > 0) set(std::abs(place - notch_) * way <= kNotchReach ? notch_ : place);
}

void VolumeSliderArea::mousePressEvent(QMouseEvent* event) {
  setKeepMouseGrab(true);
  press_ = event->position();
}

void VolumeSliderArea::mouseMoveEvent(QMouseEvent* event) {
  if (press_) {
    const QPointF moved = event->position() - *press_;
    if (std::abs(axis_ == Qt::Horizontal ? moved.x() : moved.y()) < 2) return;
    press_.reset();
  }
  begin();  // Again after a step in the middle of the drag, which would end it.
  setFromPointer(event->position());
}

void VolumeSliderArea::mouseReleaseEvent(QMouseEvent* event) {
  if (press_) {
    press_.reset();
    begin();
    setFromPointer(event->position());
  }
  commit();
}

void VolumeSliderArea::mouseUngrabEvent() {
  press_.reset();
  // Steps made while the button is down are ended by their own timer.
  if (!burst_.isActive()) commit();
}

void VolumeSliderArea::wheelEvent(QWheelEvent* event) {
  const int turned = event->angleDelta().y() ? event->angleDelta().y() : event->pixelDelta().y();
  if (turned == 0) return event->ignore();
  stepBy(turned > 0 ? 1 : -1);
}

void VolumeSliderArea::keyPressEvent(QKeyEvent* event) {
  const StepKey key = stepKey(*event);
  if (key != StepKey::Decrease && key != StepKey::Increase) {
    if (burst_.isActive()) commit();  // Ctrl+Z is for what was set.
    return event->ignore();
  }
  stepBy(key == StepKey::Decrease ? -1 : 1);
  if (burst_.isActive()) burst_.keyPressed();
}

void VolumeSliderArea::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if ((change == ItemEnabledHasChanged || change == ItemVisibleHasChanged) && !value.boolValue) commit();
}
