/*
 * Draws a one pixel wide frame and leaves a gap in its upper edge. A change of any property emits
 * changed, which asks for a repaint, and paint() then cuts the gap out of the clip before it draws
 * the whole frame.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/views/picture_item.h"

/// A rounded outline that leaves out a piece of its upper edge, where a label stands.
class FieldOutline : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(double radius MEMBER radius_ NOTIFY changed)
  Q_PROPERTY(double gapStart MEMBER gapStart_ NOTIFY changed)
  Q_PROPERTY(double gapWidth MEMBER gapWidth_ NOTIFY changed)

 public:
  explicit FieldOutline(QQuickItem* parent = nullptr) : PictureItem(parent) {
    connect(this, &FieldOutline::changed, this, &FieldOutline::repaint);
  }

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override {
    if (gapWidth_ > 0) {
      // Two pixels high is enough to cover the line, which lies between y 0 and 1.
      const QRectF gap(gapStart_, 0, gapWidth_, 2);
      painter.setClipRegion(QRegion(boundingRect().toAlignedRect()) - QRegion(gap.toAlignedRect()));
    }
    painter.setPen(QPen(color_, 1));
    // A pen is centred on its path, so half a pixel inwards makes the line fill whole pixels. The
    // radius shrinks along with it: 11.5 on the path gives 12 at the outer edge.
    painter.drawRoundedRect(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5), radius_ - 0.5, radius_ - 0.5);
  }

 private:
  QColor color_;
  double radius_ = 12;
  double gapStart_ = 0;
  double gapWidth_ = 0;
};
