/*
 * Paints a pill from two layers of colour with a thin ring on top, whose gradient runs from the
 * left edge to the right. A change of either colour leads through changed() to a repaint.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QPainter>

#include "ui_kit/views/picture_item.h"

/// A pill with a ring in the assistant's colours.
class GradientRing : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor surface MEMBER surface_ NOTIFY changed)
  /// Lies over the surface.
  Q_PROPERTY(QColor fill MEMBER fill_ NOTIFY changed)

 public:
  GradientRing() {
    connect(this, &GradientRing::changed, this, [this] { repaint(); });
  }

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override {
    // A pen of width 1 covers half a pixel on both sides of its path. Moved in by 0.5, the ring
    // stays whole within the bounds: a height of 36 gives a path of 35 and a radius of 17.5.
    const QRectF ring = boundingRect().adjusted(0.5, 0.5, -0.5, -0.5);
    const double radius = ring.height() / 2;
    painter.setPen(Qt::NoPen);
    for (const QColor& color : {surface_, fill_}) {
      painter.setBrush(color);
      painter.drawRoundedRect(ring, radius, radius);
    }
    QLinearGradient gradient(ring.topLeft(), ring.topRight());
    gradient.setStops({{0, QColor::fromRgba(0xFFD44FAE)},
                       {0.5, QColor::fromRgba(0xFF7380FF)},
                       {1, QColor::fromRgba(0xFF1B2EE8)}});
    painter.setPen(QPen(QBrush(gradient), 1));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(ring, radius, radius);
  }

 private:
  QColor surface_, fill_;
};
