/*
 * Decides the fill of a list card and makes, fills and places its parts. RowArea's refresh drives
 * it: updateParts writes the texts and makes optional parts on first need, then placeParts
 * measures them, reports the height through fit and sets positions. The check, the marked title
 * and the deleted tag are kept once made and only shown or hidden after that, so placeParts has to
 * cope with parts that don't exist yet.
 */
#include "ui_kit/views/cards/card_area.h"

#include <QTextOption>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/icons/orvo_icon.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/search_match_text.h"
#include "ui_kit/window/speech.h"

namespace {
constexpr double kMenuButtonWidth = 44;  // With the gap before it,
constexpr double kMenuGap = 4;           // and the one behind it.
}  // namespace

CardArea::CardArea(QQuickItem* parent) : RowArea(parent), subtitle_(this, [this] { layOut(); }) {
  padding_ = 12;
  titleStyle_ = TextStyles::instance().bodyMediumM;
  for (const auto changed :
       {&CardArea::highlightedChanged, &CardArea::selectionModeChanged, &CardArea::deletedChanged})
    connect(this, changed, this, &CardArea::refresh);
  connect(this, &CardArea::highlightedChanged, this, [this] {
    if (isHighlighted_) Speech::tellFocus(this);
  });
}

QColor CardArea::fill() const {
  const Theme& theme = Theme::instance();
  // In selection mode the check stands for the selection, so the tint is skipped. A highlighted
  // card then gets the hover fill below even without the pointer.
  if ((isSelected_ || isHighlighted_) && !selectionMode_) return theme.brandTint();
  if (!isActive() && !isHighlighted_) return Qt::transparent;
  return theme.hoverElevation(backgroundColor_.isValid() ? backgroundColor_ : theme.bg0());
}

void CardArea::updateParts() {
  const QColor color = isDeleted_ ? Theme::instance().textSecondary() : titleColor();
  const bool marksMatches = !searchQuery_.isEmpty();
  if (marksMatches && !match_) match_ = new SearchMatchText(this);
  if (match_) {
    match_->setVisible(marksMatches);
    match_->setProperty("text", title_);
    match_->setProperty("query", searchQuery_);
    match_->setProperty("look", QVariant::fromValue(titleStyle_));
    match_->setProperty("color", color);
  }
  titleItem_->setVisible(!marksMatches);
  titleItem_->setProperty("maximumLineCount", titleMaxLines_);
  titleItem_->setProperty(
      "wrapMode", titleMaxLines_ > 1 ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
  write(titleItem_, title_, titleStyle_, color);

  const bool showsCheck = selectionMode_ && isSelected_;
  if (showsCheck && !check_) check_ = new OrvoIcon(this);
  if (check_) {
    check_->setVisible(showsCheck);
    check_->setName(QStringLiteral("check"));
    check_->setColor(Theme::instance().brandPrimary());
  }
  if (isDeleted_ && !deletedTag_) deletedTag_ = createPart(this, QStringLiteral("DeletedTag"));
  if (deletedTag_) deletedTag_->setVisible(isDeleted_);
  // Long lists would pay for a button on every card, so it is made when the card first becomes
  // active. With speech active it is made without a pointer too.
  if ((isActive() || Speech::instance().isActive()) && !buttons_ && (hoverMenu_ || offersButton())) {
    buttons_ = createPart(this, QStringLiteral("CardButtons"), {{"card", QVariant::fromValue(this)}});
    if (buttons_) connect(buttons_, &QQuickItem::widthChanged, this, &CardArea::layOut);
  }
}

void CardArea::placeParts() {
  const QSizeF before = leading_.size(), behind = trailing_.size();
  const double left = horizontalPadding() + (selectionMode_ ? 24 : 0);
  const double textX = left + (before.width() > 0 ? before.width() + 12 : 0);
  // What stands at the end is clicked too: it doesn't slide away as the menu button comes with the pointer.
  const double trailingX = width() - horizontalPadding() - behind.width();
  // With width 300, padding 12, a 40 wide trailing part and nothing leading, trailingX is 248 and
  // textX is 12. Before the buttons exist, 44 is kept for them, so the text gets 248 - 44 - 12 -
  // 12 = 180. Buttons that are 44 wide then appear at 200 and the text keeps its width.
  const double buttonsWidth = buttons_ ? buttons_->width() : 0;
  const double buttonsX = trailingX - buttonsWidth - (behind.width() > 0 ? kMenuGap : 0);
  const double kept = offersButton() && behind.width() > 0 ? kMenuButtonWidth : 0;
  const double textWidth =
      std::max(0., trailingX - std::max(kept, buttonsWidth) - (behind.width() > 0 ? 12 : 0) - textX);

  QQuickItem* title = match_ && !searchQuery_.isEmpty() ? match_ : titleItem_;
  const double tagWidth = isDeleted_ && deletedTag_ ? deletedTag_->width() + 8 : 0;
  // The width comes before the height is read, because a wrapped title gets its height from it.
  // Rounding up keeps a fraction of a pixel from eliding or wrapping a title that fits.
  title->setWidth(std::clamp(std::ceil(title->implicitWidth()), 0., std::max(0., textWidth - tagWidth)));
  const double titleHeight = title->implicitHeight();
  if (subtitle_.item()) subtitle_.item()->setWidth(textWidth);  // Its lines depend on it.
  const double subtitleHeight = subtitle_.size().height();
  const double gap = subtitleHeight > 0 ? (before.width() > 0 ? 4 : 8) : 0;
  const double textHeight = titleHeight + gap + subtitleHeight;
  // This must run before any topOf or place call, which use the middle that fit stores. The 32 is
  // reserved as soon as a button is offered, so the card doesn't grow when it appears.
  fit(std::max({textHeight, before.height(), behind.height(), offersButton() ? 32. : 0.}));

  const double top = topOf(textHeight);
  title->setPosition({textX, top + (title == titleItem_ ? titleStyle_.glyphShift : 0)});
  if (deletedTag_)
    deletedTag_->setPosition(
        {textX + title->width() + 8, top + std::round((titleHeight - deletedTag_->height()) / 2)});
  if (subtitle_.item()) subtitle_.item()->setPosition({textX, top + titleHeight + gap});
  place(check_, horizontalPadding(), {16, 16});
  place(leading_.item(), left, before);
  place(trailing_.item(), trailingX, behind);
  if (buttons_) buttons_->setPosition({buttonsX, topOf(buttons_->height())});
}
