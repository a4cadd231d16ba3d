#pragma once

#include <QColor>
#include <QImage>
#include <QQuickWindow>
#include <QSGNode>

/// A rounded box with a border and a soft shadow. It is one picture that stretches between its corners, so a
/// view with hundreds of them paints fast.
struct RoundedBox {
  double radius = 12;  // At most half the box's height or width.
  QColor fill = Qt::transparent;
  QColor border = Qt::transparent;  // One pixel, inside the box.
  QColor shadow = Qt::transparent;
  double blur = 15;
  double shadowY = 4;  // How far the shadow lies below the box.
  /// Leaves out the shadow under the box itself, for boxes that one can see through.
  bool hollow = false;

  /// The node of an item that shows the box at `place`. It takes the item's node from before; null when
  /// there is nothing to see.
  QSGNode* node(QQuickWindow* window, QSGNode* before, QRectF place) const;

  /// The picture of a box of this size, with `margin()` pixels around it.
  QImage picture(QSize box, double scale) const;
  int margin() const;

  bool operator==(const RoundedBox&) const = default;
};
