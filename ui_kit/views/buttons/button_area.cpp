#include "ui_kit/views/buttons/button_area.h"

#include "ui_kit/theme/theme.h"

namespace {

PointerState stateOf(const PressArea& area) {
  return area.pressed() ? PointerState::Pressed : area.hovered() ? PointerState::Hovered : PointerState::Rest;
}

}  // namespace

ButtonArea::ButtonArea(QQuickItem* parent) : PressArea(parent) {
  connect(this, &ButtonArea::styleChanged, this, &ButtonArea::updateStyle);
  connect(&Theme::instance(), &Theme::changed, this, &ButtonArea::updateLook);
}

void ButtonArea::componentComplete() {
  PressArea::componentComplete();
  updateStyle();
}

void ButtonArea::updateStyle() {
  if (!isComponentComplete()) return;
  hasLabel = !label_.isEmpty();
  hasIcon = !icon_.isEmpty();
  updateLook();
  const ButtonShape next = buttonShape(*this);
  if (next == shape_) return;
  shape_ = next;
  Q_EMIT shapeChanged();
}

void ButtonArea::updateLook() {
  const ButtonLook next = buttonLook(*this, stateOf(*this), Theme::instance().roles());
  if (next == look_) return;
  look_ = next;
  Q_EMIT lookChanged();
}

IconButtonArea::IconButtonArea(QQuickItem* parent) : PressArea(parent) {
  connect(this, &IconButtonArea::styleChanged, this, &IconButtonArea::updateLook);
  connect(&Theme::instance(), &Theme::changed, this, &IconButtonArea::updateLook);
}

void IconButtonArea::componentComplete() {
  PressArea::componentComplete();
  updateLook();
}

void IconButtonArea::updateLook() {
  if (!isComponentComplete()) return;
  enabled = isUsable();
  const ButtonLook next = iconButtonLook(*this, stateOf(*this), Theme::instance().roles());
  if (next == look_) return;
  look_ = next;
  Q_EMIT lookChanged();
}
