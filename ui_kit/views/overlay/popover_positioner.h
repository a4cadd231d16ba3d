#pragma once

#include <QRectF>
#include <limits>

enum class AnchorAlignment { TopLeft, TopRight, CenterRight, Center };

/// Where something that floats stands beside its anchor, and how large it may be. It keeps to whole pixels.
struct PopoverPositioner {
  /// In the overlay's coordinates.
  QRectF anchor;
  AnchorAlignment alignment = AnchorAlignment::Center;
  /// Upwards: it stands above the anchor where there is room.
  QPointF offset = {};
  double minimumWidth = 0;
  double maximumWidth = std::numeric_limits<double>::infinity();
  /// How much of the overlay's height it may take.
  double heightFraction = 0.7;
  /// Between it and the overlay's edges.
  double margin = 16;

  double width(double wanted, QSizeF overlay) const;
  double height(double wanted, QSizeF overlay) const;
  QPointF position(QSizeF size, QSizeF overlay) const;
};
