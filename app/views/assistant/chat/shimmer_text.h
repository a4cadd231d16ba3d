/*
 * Paints a line of text with a horizontal gradient whose bright middle moves with progress. A
 * change of text, look or colours measures the item anew and repaints it, while a move of the
 * light only repaints.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QFontMetricsF>
#include <QPainter>

#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/picture_item.h"

/// One line of text over which a light moves.
class ShimmerText : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString text MEMBER text_ NOTIFY changed)
  Q_PROPERTY(TextStyle look MEMBER look_ NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(QColor light MEMBER light_ NOTIFY changed)
  /// Where the light is: at 0 and 1 beside the text.
  Q_PROPERTY(double progress MEMBER progress_ NOTIFY moved)

 public:
  ShimmerText() {
    connect(this, &ShimmerText::changed, this, [this] {
      setImplicitSize(std::ceil(QFontMetricsF(look_.font).horizontalAdvance(text_)), look_.lineHeight);
      repaint();
    });
    connect(this, &ShimmerText::moved, this, [this] { repaint(); });
  }

 Q_SIGNALS:
  void changed();
  void moved();

 protected:
  void paint(QPainter& painter) const override {
    // At a width of 100 the gradient is 150 wide and starts at -150 for 0, at -25 for 0.5 and at
    // 100 for 1. Its bright part then lies left of the text, around its middle at 50, and right of
    // it.
    const double start = width() * (2.5 * progress_ - 1.5);
    QLinearGradient gradient(start, 0, start + 1.5 * width(), 0);
    gradient.setStops({{0.3, color_}, {0.5, light_}, {0.7, color_}});
    const QFontMetricsF metrics(look_.font);
    painter.setFont(look_.font);
    painter.setPen(QPen(QBrush(gradient), 1));
    // drawText takes the baseline, hence the ascent on top of the centred line.
    painter.drawText(QPointF(0, (height() - metrics.height()) / 2 + metrics.ascent()), text_);
  }

 private:
  QString text_;
  TextStyle look_;
  QColor color_, light_;
  double progress_ = 0;
};
