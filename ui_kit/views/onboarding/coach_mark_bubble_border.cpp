/*
 * Builds a bubble's outline as one path, a rounded box united with a triangle, and paints it. The
 * caret sits on the side that faces the target, so a bubble above its target has it at the bottom.
 * The switch finds the caret's centre and turn, and one transform puts it there.
 */
#include "ui_kit/views/onboarding/coach_mark_bubble_border.h"

#include "ui_kit/theme/shapes.h"

QPainterPath CoachMarkBubbleBorder::outerPath(QRectF box) const {
  QPainterPath path;
  path.addRoundedRect(box, radius, radius);
  if (!showCaret) return path;

  // The caret begins one pixel inside the box, so that the union has no seam.
  const double width = caretWidth, depth = caretHeight + 1;
  QPointF center;
  double turn = 0;
  switch (direction) {
    case CoachMarkDirection::Above:
      // With a caretHeight of 8 the depth is 9 and the centre lies at bottom + 3.5, so the caret
      // reaches from bottom - 1 to bottom + 8.
      center = {box.left() + caretCenter, box.bottom() - 1 + depth / 2};
      break;
    case CoachMarkDirection::Below:
      center = {box.left() + caretCenter, box.top() + 1 - depth / 2};
      turn = 180;
      break;
    case CoachMarkDirection::Left:
      center = {box.right() - 1 + depth / 2, box.top() + caretCenter};
      turn = -90;
      break;
    case CoachMarkDirection::Right:
      center = {box.left() + 1 - depth / 2, box.top() + caretCenter};
      turn = 90;
      break;
  }
  // Takes effect from the last call to the first: the triangle is centred on the origin, turned
  // there, then moved into place.
  QTransform transform;
  transform.translate(center.x(), center.y());
  transform.rotate(turn);
  transform.translate(-width / 2, -depth / 2);
  return path.united(transform.map(roundedTrianglePath({width, depth})));
}

CoachMarkBubble::CoachMarkBubble() {
  connect(this, &CoachMarkBubble::changed, this, [this] { repaint(); });
}

void CoachMarkBubble::paint(QPainter& painter) const {
  const CoachMarkBubbleBorder border{
      .direction = direction_, .caretCenter = caretCenter_, .showCaret = showCaret_};
  painter.setPen(QPen(borderColor_, border.sideWidth));
  painter.setBrush(color_);
  painter.drawPath(border.outerPath(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5)));
}
