/*
 * Turns a button's style into a box, colours and placed parts. updateStyle() settles the shape
 * first, then the look, then the parts, since each step reads what the earlier ones stored;
 * changes of theme or usability enter further along. layOut() ends that chain, and
 * updatePaintNode() draws from the stored look and shape. The update steps return early until the
 * component is complete, when componentComplete() runs them all.
 */
#include "ui_kit/views/buttons/button_area.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/icons/orvo_icon.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/rounded_box.h"

ButtonArea::ButtonArea(QQuickItem* parent) : PressArea(parent) {
  // Without this flag the scene graph doesn't call updatePaintNode().
  setFlag(ItemHasContents);
  connect(this, &ButtonArea::styleChanged, this, &ButtonArea::updateStyle);
  connect(this, &ButtonArea::usableChanged, this, &ButtonArea::updateParts);
  connect(&Theme::instance(), &Theme::changed, this, &ButtonArea::updateLook);
}

void ButtonArea::setIconPixels(int pixels) {
  iconPixels_ = pixels;
  layOut();
}

void ButtonArea::setTrailing(QQuickItem* trailing) {
  if (trailing == trailing_) return;
  if (trailing_) {
    // The old view is let go but not deleted. Cutting its connections keeps its later size changes
    // from laying out this button.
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
  updateStyle();
}

void ButtonArea::geometryChange(const QRectF& now, const QRectF& before) {
  PressArea::geometryChange(now, before);
  // layOut() sets the implicit size, which can resize the item at once and lead back here. The
  // flag stops it from running inside itself.
  if (now.size() != before.size() && !layingOut_) layOut();
}

void ButtonArea::itemChange(ItemChange change, const ItemChangeData& value) {
  PressArea::itemChange(change, value);
  // A new pixel ratio needn't change the size, so the repaint is asked for here.
  if (change == ItemDevicePixelRatioHasChanged) update();
}

const TextStyle& ButtonArea::labelStyle() const {
  const TextStyles& styles = TextStyles::instance();
  return buttonSize == ButtonSize::Large ? styles.bodySemiBoldM : styles.bodySemiBoldS;
}

void ButtonArea::updateStyle() {
  if (!isComponentComplete()) return;
  // buttonShape() gets the whole object as its style, so both flags must be current before the
  // call.
  hasLabel = !label_.isEmpty();
  hasIcon = !icon_.isEmpty();
  shape_ = buttonShape(*this);
  if (labelItem_) {
    labelItem_->setProperty("font", labelStyle().font);
    labelItem_->setProperty("text", label_);
  }
  updateLook();
  updateParts();
}

void ButtonArea::updateLook() {
  if (!isComponentComplete()) return;
  const ButtonLook next = darkGround_ ? buttonLook(*this, pointerState(), AppColorsExt::forBrightness(true))
                                      : buttonLook(*this, pointerState(), Theme::instance().roles());
  // An equal look ends here without a repaint or a signal, so nothing that must happen on each
  // style change can stand below.
  if (next == look_) return;
  look_ = next;
  if (labelItem_) labelItem_->setProperty("color", look_.foreground);
  if (iconItem_) iconItem_->setColor(look_.foreground);
  update();
  Q_EMIT lookChanged();
}

void ButtonArea::updateParts() {
  if (!isComponentComplete()) return;
  const bool showsIcon = hasIcon && !animateIconChanges_ && !isSpinning();
  // Made at the first need and from then on only hidden or shown, so a button without an icon
  // doesn't pay for one.
  if (showsIcon && !iconItem_) iconItem_ = new OrvoIcon(this);
  if (iconItem_) {
    iconItem_->setVisible(showsIcon);
    iconItem_->setName(icon_);
    // An icon made just now has missed the colour that updateLook() hands out.
    iconItem_->setColor(look_.foreground);
  }
  if (!extras_ && (hasGradient() || loading() || animateIconChanges_)) {
    extras_ = createPart(this, QStringLiteral("ButtonExtras"),
                         {{QStringLiteral("button"), QVariant::fromValue(this)}});
    // The label is made before the extras and would otherwise be covered by them.
    if (extras_ && labelItem_) extras_->stackBefore(labelItem_);
  }
  layOut();
  update();
}

void ButtonArea::layOut() {
  if (!isComponentComplete() || !labelItem_) return;
  layingOut_ = true;
  const double labelHeight = labelStyle().lineHeight;
  const int labelWidth = hasLabel ? qCeil(labelItem_->implicitWidth()) : 0;
  const int behindLabel = trailing_ ? 8 + qCeil(trailing_->width()) : 0;
  leadingSize_ = isSpinning() ? shape_.iconBox : hasIcon ? iconPixels() : 0;
  const int gap = leadingSize_ > 0 && hasLabel ? shape_.gap : 0;
  // With paddings of 24, an icon of 20, a gap of 8 and a label of 50, this is 76 and the implicit
  // width 126. At a width of 150 the spare 24 is halved, so the icon begins at 36 and the label at
  // 64. At a width of 100 the label is cut to 24 and nothing is spare.
  const int aroundLabel = shape_.leftPadding + leadingSize_ + gap + behindLabel + shape_.rightPadding;
  setImplicitSize(hasLabel ? aroundLabel + labelWidth : shape_.height,
                  shape_.plain ? std::max(leadingSize_, qCeil(labelHeight)) : shape_.height);

  const int roomForLabel = std::clamp(int(width()) - aroundLabel, 0, labelWidth);
  const int spare = int(width()) - aroundLabel - roomForLabel;
  leadingX_ = !hasLabel                   ? (int(width()) - leadingSize_) / 2
              : shape_.plain && fullWidth ? 0
                                          : shape_.leftPadding + spare / 2;
  // Rounded, so that parts stand on whole positions even when the space left over is odd.
  const auto centered = [this](double itemHeight) { return std::round((height() - itemHeight) / 2); };
  if (iconItem_) {
    iconItem_->setSize(QSizeF(iconPixels(), iconPixels()));
    iconItem_->setPosition(QPointF(leadingX_, centered(iconPixels())));
  }
  const double labelX = leadingX_ + leadingSize_ + gap;
  labelItem_->setWidth(roomForLabel);
  labelItem_->setPosition(QPointF(labelX, centered(labelHeight) + labelStyle().glyphShift));
  if (trailing_) trailing_->setPosition(QPointF(labelX + roomForLabel + 8, centered(trailing_->height())));
  // Cleared before the signal, so that a resize by one of its receivers is laid out again.
  layingOut_ = false;
  Q_EMIT layoutChanged();
}

QSGNode* ButtonArea::updatePaintNode(QSGNode* node, UpdatePaintNodeData*) {
  RoundedBox box{.radius = height() / 2, .blur = look_.shadowBlur};
  // Half transparent, the button would show what its shadow has below it.
  if (isUsable()) box.shadow = look_.shadow;
  if (hasGradient()) {  // Its ring and its surface are among the extras.
    box.shadowY = 0;
    return box.node(window(), node, boundingRect().adjusted(1, 1, -1, -1));
  }
  if (!shape_.plain) {
    box.fill = look_.background;
    box.border = look_.border;
  }
  // Taken from the look and not from the box, whose fill a plain button leaves unset.
  box.hollow = look_.background.alpha() < 255;
  return box.node(window(), node, boundingRect());
}
