/*
 * Fits a floating box into an overlay and sets it beside an anchor. Width and height are settled
 * first, because position() needs the final size to choose a side. The methods change no state, so
 * they can be run again when the anchor or the overlay changes.
 */
#include "ui_kit/views/overlay/popover_positioner.h"

#include <algorithm>
#include <cmath>

double PopoverPositioner::width(double wanted, QSizeF overlay) const {
  const double widest = std::min(maximumWidth, std::max(0., overlay.width() - 2 * margin));
  // Lowering the minimum to widest keeps the bounds of std::clamp in order: in an overlay 200 wide
  // with margin 16, widest is 168 and a minimum of 300 becomes 168.
  return std::clamp(std::ceil(wanted), std::min(minimumWidth, widest), widest);
}

double PopoverPositioner::height(double wanted, QSizeF overlay) const {
  const double highest =
      std::min(heightFraction * overlay.height(), std::max(0., overlay.height() - 2 * margin));
  return std::min(std::ceil(wanted), std::floor(highest));
}

QPointF PopoverPositioner::position(QSizeF size, QSizeF overlay) const {
  // When the box is larger than the room, the upper bound falls back to margin, so the box starts
  // there and runs over on the far side.
  const double maxX = std::max(margin, overlay.width() - size.width() - margin);
  const double maxY = std::max(margin, overlay.height() - size.height() - margin);
  const auto inside = [&](double x, double y) {
    return QPointF(std::round(std::clamp(x, margin, maxX)), std::round(std::clamp(y, margin, maxY)));
  };
  if (alignment == AnchorAlignment::CenterRight) {
    const double right = anchor.right() + offset.x(), left = anchor.left() - size.width() - offset.x();
    return inside(right > maxX ? left : right, anchor.top() + offset.y());
  }
  const double gap = std::abs(offset.y());
  const double above = anchor.top() - size.height() - gap, below = anchor.bottom() + gap;
  // The sign of offset.y picks the preferred side: above is taken if it keeps the margin, below is
  // left if it would pass maxY.
  const double y = (offset.y() < 0 ? above >= margin : below > maxY) ? above : below;
  const double fromLeft = anchor.left() + offset.x(), fromRight = anchor.right() - size.width() + offset.x();
  if (alignment == AnchorAlignment::TopLeft) return inside(fromLeft > maxX ? fromRight : fromLeft, y);
  if (alignment == AnchorAlignment::TopRight) return inside(fromRight < margin ? fromLeft : fromRight, y);
  return inside((fromLeft + fromRight) / 2, y);
}
