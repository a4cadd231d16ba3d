#include "ui_kit/views/buttons/button_area.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"

namespace {

PointerState stateOf(const PressArea& area) {
  return area.pressed() ? PointerState::Pressed : area.hovered() ? PointerState::Hovered : PointerState::Rest;
}

}  // namespace

ButtonArea::ButtonArea(QQuickItem* parent) : PressArea(parent) {
  connect(this, &ButtonArea::styleChanged, this, &ButtonArea::updateStyle);
  connect(this, &ButtonArea::usableChanged, this, &ButtonArea::layOut);
  connect(&Theme::instance(), &Theme::changed, this, &ButtonArea::updateLook);
}

void ButtonArea::setIconPixels(int pixels) {
  iconPixels_ = pixels;
  layOut();
}

void ButtonArea::setTrailing(QQuickItem* trailing) {
  if (trailing == trailing_) return;
  if (trailing_) {
    trailing_->disconnect(this);
    trailing_->setParentItem(nullptr);
  }
  trailing_ = trailing;
  if (trailing_) {
    trailing_->setParentItem(this);
    connect(trailing_, &QQuickItem::widthChanged, this, &ButtonArea::layOut);
    connect(trailing_, &QQuickItem::heightChanged, this, &ButtonArea::layOut);
  }
  layOut();
}

void ButtonArea::componentComplete() {
  PressArea::componentComplete();
  if (labelItem_) connect(labelItem_, &QQuickItem::implicitWidthChanged, this, &ButtonArea::layOut);
  updateStyle();
}

void ButtonArea::geometryChange(const QRectF& now, const QRectF& before) {
  PressArea::geometryChange(now, before);
  if (now.size() != before.size()) layOut();
}

void ButtonArea::updateStyle() {
  if (!isComponentComplete()) return;
  hasLabel = !label_.isEmpty();
  hasIcon = !icon_.isEmpty();
  shape_ = buttonShape(*this);
  updateLook();
  layOut();
}

void ButtonArea::layOut() {
  if (!isComponentComplete() || !labelItem_ || !iconItem_) return;
  const bool spinning = loading() && !shape_.plain;
  const int labelWidth = hasLabel ? qCeil(labelItem_->implicitWidth()) : 0;
  const int behindLabel = trailing_ ? 8 + qCeil(trailing_->width()) : 0;
  leadingSize_ = spinning ? shape_.iconBox : hasIcon ? iconPixels() : 0;
  const int gap = leadingSize_ > 0 && hasLabel ? shape_.gap : 0;
  const int aroundLabel = shape_.leftPadding + leadingSize_ + gap + behindLabel + shape_.rightPadding;
  setImplicitSize(hasLabel ? aroundLabel + labelWidth : shape_.height,
                  shape_.plain ? std::max(leadingSize_, qCeil(labelItem_->implicitHeight())) : shape_.height);

  const int roomForLabel = std::clamp(int(width()) - aroundLabel, 0, labelWidth);
  const int spare = int(width()) - aroundLabel - roomForLabel;
  leadingX_ = !hasLabel                   ? (int(width()) - leadingSize_) / 2
              : shape_.plain && fullWidth ? 0
                                          : shape_.leftPadding + spare / 2;
  const auto centered = [this](double itemHeight) { return std::round((height() - itemHeight) / 2); };
  iconItem_->setSize(QSizeF(iconPixels(), iconPixels()));
  iconItem_->setPosition(QPointF(leadingX_, centered(iconPixels())));
  labelItem_->setWidth(roomForLabel);
  labelItem_->setPosition(QPointF(leadingX_ + leadingSize_ + gap, centered(labelItem_->implicitHeight())));
  if (trailing_)
    trailing_->setPosition(QPointF(labelItem_->x() + roomForLabel + 8, centered(trailing_->height())));
  Q_EMIT layoutChanged();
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
