/*
 * Draws a rounded outline in three colours that repeat along its width. Any change of a property
 * repaints it, so raising shift step by step is enough to make the colours travel.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QPainter>

#include "ui_kit/views/picture_item.h"

/// A ring of one pixel whose colours travel to the right.
class AssistantRing : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool dark MEMBER dark_ NOTIFY changed)
  Q_PROPERTY(double radius MEMBER radius_ NOTIFY changed)
  /// How far they are, as a part of the width.
  Q_PROPERTY(double shift MEMBER shift_ NOTIFY changed)

 public:
  AssistantRing() {
    connect(this, &AssistantRing::changed, this, [this] { repaint(); });
  }

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override {
    const std::array<QRgb, 3> colors = dark_ ? std::array<QRgb, 3>{0xFF1F2BA2, 0xFF8E1E6D, 0xFF235B8D}
                                             : std::array<QRgb, 3>{0xFF909AFF, 0xFFEEB9DF, 0xFF9DD1EB};
    // One round of colours is as wide as the item. At a width of 200 and a shift of 0.25 it runs
    // from 50 to 250, and the repeat fills the first 50.
    QLinearGradient gradient(width() * shift_, 0, width() * (shift_ + 1), 0);
    gradient.setSpread(QGradient::RepeatSpread);
    // The first colour returns at the end, so the rounds join without a seam and a shift of 1
    // looks like 0.
    for (int i = 0; i <= 3; i++) gradient.setColorAt(i / 3.0, QColor::fromRgba(colors[size_t(i % 3)]));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QBrush(gradient), 1));
    // Half a pixel inwards, so that the pen of one pixel stays within the item.
    painter.drawRoundedRect(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5), radius_, radius_);
  }

 private:
  bool dark_ = true;
  double radius_ = 0, shift_ = 0;
};
