/*
 * Outlines a triangle whose corners are cut off on both edges and bridged by a curve with the
 * corner as its control point.
 */
#include "ui_kit/theme/shapes.h"

#include <QLineF>
#include <algorithm>

QPointF pointOnEdge(QPointF from, QPointF to, double distance) {
  const double length = QLineF(from, to).length();
  return length == 0 ? from : from + (to - from) * (distance / length);
}

QPainterPath roundedTrianglePath(QSizeF size) {
  // At most 2, and at most a quarter of the shorter side: 6 by 4 gives 1. The inner max keeps the
  // upper bound from falling below the lower one, which std::clamp forbids.
  const double radius = std::clamp(2., 0., std::max(0., std::min(size.width(), size.height()) / 4));
  const QPointF a(0, 0), b(size.width(), 0), c(size.width() / 2, size.height());
  QPainterPath path(pointOnEdge(a, b, radius));
  path.lineTo(pointOnEdge(b, a, radius));
  path.quadTo(b, pointOnEdge(b, c, radius));
  path.lineTo(pointOnEdge(c, b, radius));
  path.quadTo(c, pointOnEdge(c, a, radius));
  path.lineTo(pointOnEdge(a, c, radius));
  path.quadTo(a, pointOnEdge(a, b, radius));
  path.closeSubpath();
  return path;
}
