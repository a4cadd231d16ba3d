#pragma once

#include <QPainterPath>

/// A triangle of this size that points down, with slightly rounded corners.
QPainterPath roundedTrianglePath(QSizeF size);

/// The point at `distance` from `from` in the direction of `to`; `from` itself when they coincide.
QPointF pointOnEdge(QPointF from, QPointF to, double distance);
