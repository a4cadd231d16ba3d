/*
 * Joins the signals of all that can occupy the text into one `changed`. The answers are read from
 * those objects each time; only the carried point is kept here.
 */
#include "ui_kit/views/selectable/text_use.h"

TextUse::TextUse(const TextHand& hand, const InlineCorrection& correction, const SelectionMenus& menus,
                 const OpenEdit& edit)
    : hand_(hand), correction_(correction), menus_(menus), edit_(edit) {
  connect(&hand, &TextHand::dragChanged, this, &TextUse::changed);
  connect(&correction, &InlineCorrection::openChanged, this, &TextUse::changed);
  connect(&menus, &SelectionMenus::shownChanged, this, &TextUse::changed);
  connect(&edit, &OpenEdit::changed, this, &TextUse::changed);
}

void TextUse::setWindowsHand(Hand* hand) {
  if (windowsHand_) disconnect(windowsHand_, nullptr, this, nullptr);
  windowsHand_ = hand;
  if (hand) connect(hand, &Hand::changed, this, &TextUse::changed);
}

void TextUse::carry(std::optional<QPointF> point) {
  // Only its coming and going is told, since isHeld asks no more than whether there is a point.
  const bool isChanged = point.has_value() != carriedAt_.has_value();
  carriedAt_ = point;
  if (isChanged) Q_EMIT changed();
}

void TextUse::goOn() {
  if (windowsHand_) windowsHand_->rest();
}
