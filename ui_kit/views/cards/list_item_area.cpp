/*
 * Decides the fill of a light list row and places its title, subtitle and whatever stands at its
 * end. One place at the end is shared: the menu button comes first, then the trailing part, then
 * the count. updateParts writes the texts and makes the button on first need, and placeParts picks
 * the winner and gives the title what is left. The title, subtitle and count items come from the
 * row's view and must be set before the row is complete.
 */
#include "ui_kit/views/cards/list_item_area.h"

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/create_view.h"

ListItemArea::ListItemArea(QQuickItem* parent) : RowArea(parent) {
  titleStyle_ = TextStyles::instance().bodyRegularM;
}

QColor ListItemArea::hoverFill() const {
  const Theme& theme = Theme::instance();
  return theme.hoverElevation(baseColor_.isValid() ? baseColor_ : theme.bg0());
}

QColor ListItemArea::fill() const {
  if (isSelected_) return selectedColor_.isValid() ? selectedColor_ : Theme::instance().bg4();
  // Asks for the pointer and not for isActive, so a row whose menu is open loses this fill when
  // the pointer leaves.
  return isUnderPointer() ? hoverFill() : QColor(Qt::transparent);
}

void ListItemArea::updateParts() {
  const TextStyle& small = TextStyles::instance().bodyRegularXS;
  const QColor quiet = Theme::instance().textSecondary();
  write(titleItem_, title_, titleStyle_, titleColor());
  // An empty subtitle keeps its old text, which does no harm as placeParts hides the item.
  if (!subtitle_.isEmpty()) write(subtitleItem_, subtitle_, small, quiet);
  if (count_ > 0) write(countItem_, QString::number(count_), small, quiet);
  if (showsButton() && !button_)
    button_ = createPart(this, QStringLiteral("ListItemButton"),
                         {{QStringLiteral("row"), QVariant::fromValue(this)}});
}

void ListItemArea::placeParts() {
  const QSizeF before = leading_.size(), behind = trailing_.size();
  const bool showsCount = behind.width() == 0 && count_ > 0 && !showsButton();
  // With width 300, padding 8 and no leading part, the button puts endX at 268 and leaves 268 - 16
  // = 252 for the text. A count 10 wide puts it at 282 and leaves 282 - 8 - 16 = 258.
  const double endWidth = showsButton()        ? 24
                          : behind.width() > 0 ? behind.width()
                          : showsCount         ? countItem_->implicitWidth()
                                               : 0;
  const double endX = width() - horizontalPadding() - endWidth;
  const double textX = horizontalPadding() + before.width() + 8,
               textWidth = std::max(0., endX - (showsCount ? 8 : 0) - textX);

  const TextStyle& small = TextStyles::instance().bodyRegularXS;
  const double textHeight = titleStyle_.lineHeight + (subtitle_.isEmpty() ? 0 : 2 + small.lineHeight);
  // The button is left out: the row keeps its height under the pointer.
  fit(std::max({before.height(), behind.height(), textHeight, 20.}));
  const double top = topOf(textHeight);
  titleItem_->setWidth(textWidth);
  titleItem_->setPosition({textX, top + titleStyle_.glyphShift});
  subtitleItem_->setVisible(!subtitle_.isEmpty());
  subtitleItem_->setWidth(textWidth);
  subtitleItem_->setPosition({textX, top + titleStyle_.lineHeight + 2 + small.glyphShift});

  place(leading_.item(), horizontalPadding(), before);
  // Hidden but still measured: its height stays in the call of fit above.
  if (trailing_.item()) trailing_.item()->setVisible(!showsButton());
  place(trailing_.item(), endX, behind);
  countItem_->setVisible(showsCount);
  countItem_->setPosition({endX, topOf(small.lineHeight) + small.glyphShift});
  if (button_) button_->setPosition({width() - horizontalPadding() - 24, topOf(24)});
}
