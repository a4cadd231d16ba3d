/*
 * Strokes a dashed rounded rectangle just inside the item's bounds and repaints it when its colour
 * or radius changes.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/views/picture_item.h"

/// A rounded frame of dashes behind its children.
class OrvoDashedBorder : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(double radius MEMBER radius_ NOTIFY changed)

 public:
  explicit OrvoDashedBorder(QQuickItem* parent = nullptr) : PictureItem(parent) {
    connect(this, &OrvoDashedBorder::changed, this, &OrvoDashedBorder::repaint);
  }

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override {
    constexpr double width = 1.5, dash = 6, gap = 5;
    QPen pen(color_, width);
    pen.setCapStyle(Qt::RoundCap);
    // Qt counts dash patterns in pen widths, so a dash of 6 becomes 6 / 1.5 = 4.
    pen.setDashPattern({dash / width, gap / width});
    painter.setPen(pen);
    // The inset of half a pen width keeps the stroke inside the bounds; the radius shrinks with
    // it, from 16 to 15.25.
    painter.drawRoundedRect(boundingRect().adjusted(0.75, 0.75, -0.75, -0.75), radius_ - 0.75,
                            radius_ - 0.75);
  }

 private:
  QColor color_;
  double radius_ = 16;
};
