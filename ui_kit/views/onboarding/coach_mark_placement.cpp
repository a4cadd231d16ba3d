/*
 * Picks a side for the bubble, keeps its corner on the screen and aims the caret at the target's
 * centre. The order matters: the side decides which axis the caret moves on, and both the caret
 * and the overlap test need the corner after it was clamped. Target and screen share one
 * coordinate system that starts at the screen's top left.
 */
#include "ui_kit/views/onboarding/coach_mark_placement.h"

#include <algorithm>
#include <array>

namespace {

constexpr double gap = 8, margin = 8, topMargin = 60;  // The window's top bar stays free.
constexpr double caretInset = 19;                      // The caret keeps clear of the rounded corners.

bool isVertical(CoachMarkDirection direction) {
  return direction == CoachMarkDirection::Above || direction == CoachMarkDirection::Below;
}

// After the preferred side comes the opposite one, then the two of the other axis.
std::array<CoachMarkDirection, 4> candidates(CoachMarkDirection preferred) {
  using enum CoachMarkDirections::Value;
  switch (preferred) {
    case Above:
      return {Above, Below, Right, Left};
    case Below:
      return {Below, Above, Right, Left};
    case Left:
      return {Left, Right, Below, Above};
    case Right:
      break;
  }
  return {Right, Left, Below, Above};
}

// Tests the direction's own axis; the other is left to the clamp. With the target's top at 150, a
// bubble 80 high fits above, as 150 - 8 - 80 = 62 is at least 60. At 147 it doesn't.
bool fits(CoachMarkDirection direction, QRectF target, QSizeF bubble, QSizeF screen) {
  switch (direction) {
    case CoachMarkDirection::Above:
      return target.top() - gap - bubble.height() >= topMargin;
    case CoachMarkDirection::Below:
      return target.bottom() + gap + bubble.height() <= screen.height() - margin;
    case CoachMarkDirection::Left:
      return target.left() - gap - bubble.width() >= margin;
    case CoachMarkDirection::Right:
      break;
  }
  return target.right() + gap + bubble.width() <= screen.width() - margin;
}

double within(double value, double least, double most) {
  // A bubble too large for the screen gives most < least, which std::clamp doesn't allow. Then
  // least wins.
  return std::clamp(value, least, std::max(least, most));
}

}  // namespace

CoachMarkPlacement resolveCoachMarkPlacement(QRectF target, QSizeF bubble, CoachMarkDirection preferred,
                                             QSizeF screen) {
  const auto order = candidates(preferred);
  const auto* fitting = std::find_if(order.begin(), order.end(), [&](CoachMarkDirection direction) {
    return fits(direction, target, bubble, screen);
  });
  CoachMarkPlacement placement;
  placement.direction = fitting == order.end() ? preferred : *fitting;
  const bool vertical = isVertical(placement.direction);

  double x = target.center().x() - bubble.width() / 2, y = target.center().y() - bubble.height() / 2;
  if (placement.direction == CoachMarkDirection::Above) y = target.top() - gap - bubble.height();
  if (placement.direction == CoachMarkDirection::Below) y = target.bottom() + gap;
  if (placement.direction == CoachMarkDirection::Left) x = target.left() - gap - bubble.width();
  if (placement.direction == CoachMarkDirection::Right) x = target.right() + gap;
  x = within(x, margin, screen.width() - bubble.width() - margin);
  // fits() looked at the width alone for a bubble at the side, so the top bar is kept free here.
  y = within(y, vertical ? margin : topMargin, screen.height() - bubble.height() - margin);
  placement.offset = {x, y};

  const double length = vertical ? bubble.width() : bubble.height();
  // If the bubble is held at x = 8 and the target's centre is at 20, the caret would be at 12 and
  // moves to 19. A bubble shorter than 38 has it in the middle.
  const double inset = std::min(length / 2, caretInset);
  placement.caretCenter =
      within(vertical ? target.center().x() - x : target.center().y() - y, inset, length - inset);
  const bool covers = x < target.right() && x + bubble.width() > target.left() && y < target.bottom() &&
                      y + bubble.height() > target.top();
  placement.showCaret = !covers;
  return placement;
}
