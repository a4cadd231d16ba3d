/*
 * Shows an icon centred in a circle, with a spinner in its place while loading. Changes of style
 * or theme lead to updateLook(), which settles colours, size and parts and then has placeParts()
 * centre them. The setters of OrvoIconButtonArea store their values and emit styleChanged() to get
 * there, and updatePaintNode() draws the circle from the look stored last.
 */
#include "ui_kit/views/buttons/icon_button_area.h"

#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/rounded_box.h"

IconButtonArea::IconButtonArea(QQuickItem* parent) : PressArea(parent), iconItem_(new OrvoIcon(this)) {
  setFlag(ItemHasContents);
  connect(this, &IconButtonArea::styleChanged, this, &IconButtonArea::updateLook);
  connect(&Theme::instance(), &Theme::changed, this, &IconButtonArea::updateLook);
}

void IconButtonArea::componentComplete() {
  PressArea::componentComplete();
  updateLook();
}

void IconButtonArea::geometryChange(const QRectF& now, const QRectF& before) {
  PressArea::geometryChange(now, before);
  if (now.size() != before.size()) placeParts();
}

void IconButtonArea::itemChange(ItemChange change, const ItemChangeData& value) {
  PressArea::itemChange(change, value);
  if (change == ItemDevicePixelRatioHasChanged) update();
}

void IconButtonArea::updateLook() {
  if (!isComponentComplete()) return;
  // iconButtonLook() gets the whole object as its style, so this has to be current before the
  // call.
  enabled = isUsable();
  const ButtonLook next = iconButtonLook(*this, pointerState(), Theme::instance().roles());
  // Only the repaint of the circle depends on the look. Icon, size and loading can change while
  // the colours stay equal, so the rest runs each time.
  if (next != look_) update();
  look_ = next;
  setImplicitSize(diameter_, diameter_);
  iconItem_->setVisible(!loading());
  iconItem_->setName(icon_);
  iconItem_->setColor(look_.foreground);
  iconItem_->setSize(QSizeF(OrvoIcon::pixels(iconSize_), OrvoIcon::pixels(iconSize_)));
  if (loading() && !spinner_)
    spinner_ =
        createPart(this, QStringLiteral("ProgressSpinner"), {{QStringLiteral("size"), int(spinnerSize_)}});
  if (spinner_) {
    spinner_->setVisible(loading());
    spinner_->setProperty("color", Theme::instance().iconSecondary());
  }
  placeParts();
}

void IconButtonArea::placeParts() {
  // The spinner is null until the first loading, hence the check.
  for (QQuickItem* part : {static_cast<QQuickItem*>(iconItem_), spinner_})
    if (part)
      part->setPosition(
          {std::round((width() - part->width()) / 2), std::round((height() - part->height()) / 2)});
}

QSGNode* IconButtonArea::updatePaintNode(QSGNode* node, UpdatePaintNodeData*) {
  const RoundedBox circle{.radius = height() / 2, .fill = look_.background, .border = look_.border};
  return circle.node(window(), node, boundingRect());
}

void OrvoIconButtonArea::setSize(OrvoIconButtonSize size) {
  if (size == size_) return;
  // Indexed by the size, so the order must be that of OrvoIconButtonSize.
  constexpr int diameters[] = {16, 24, 32, 36};
  const bool medium = size == OrvoIconButtonSize::Medium;
  size_ = size;
  diameter_ = diameters[size];
  // An icon size set by setIconSize() wins over the one that belongs to the button's size,
  // whichever is set first.
  iconSize_ = ownIconSize_.value_or(medium ? OrvoIconSize::Regular : OrvoIconSize::Small);
  spinnerSize_ = medium ? ProgressSpinnerSize::XSmall : ProgressSpinnerSize::XxSmall;
  Q_EMIT styleChanged();
}

void OrvoIconButtonArea::setIconSize(OrvoIconSize size) {
  // Compared with the own size and not the current one: choosing what happens to be the default
  // still fixes it against later changes of the button's size.
  if (size == ownIconSize_) return;
  ownIconSize_ = iconSize_ = size;
  Q_EMIT styleChanged();
}

void OrvoIconButtonArea::setDraggable(bool draggable) {
  if (draggable == draggable_) return;
  draggable_ = draggable;
  setCursorShape(draggable ? Qt::OpenHandCursor : Qt::ArrowCursor);
  Q_EMIT styleChanged();
}

void OrvoIconButtonArea::click() {
  // A button that can be dragged swallows its clicks.
  if (!draggable_) IconButtonArea::click();
}
