/*
 * Paints a knob's body in layers: a rim disc, a smaller disc on top of it, a blurred shadow inside
 * the rim and a faint outline. Colours are read from the theme at paint time, so the repaint that
 * the constructor ties to theme changes is enough to switch them.
 */
#include "ui_kit/views/values/knob_body.h"

#include <cmath>

void KnobBody::paint(QPainter& painter) const {
  const bool dark = Theme::instance().dark();
  const auto disc = [&painter](QRectF circle, QRgb top, QRgb bottom) {
    QLinearGradient gradient(circle.topLeft(), circle.bottomLeft());
    gradient.setColorAt(0, QColor::fromRgb(top));
    gradient.setColorAt(1, QColor::fromRgb(bottom));
    painter.setPen(Qt::NoPen);
    painter.setBrush(gradient);
    painter.drawEllipse(circle);
  };
  const QRectF outer = boundingRect(), inner = outer.adjusted(1.875, 1.875, -1.875, -1.875);
  disc(outer, dark ? 0xFF4A4A4E : 0xFFD6D6DE, dark ? 0xFF272727 : 0xFF9494AA);
  disc(inner, dark ? 0xFF272727 : 0xFFBDBDC8, dark ? 0xFF181818 : 0xFF9E9EAD);

  // The shadow that the rim throws inwards: dark outside a blurred circle that lies two pixels lower.
  const double radius = inner.width() / 2, blur = 3, end = radius + 3 * blur;
  QRadialGradient shadow(inner.center() + QPointF(0, 2), end);
  // Thirteen stops follow the blur's curve from radius - 9 to radius + 9, which is end, so the
  // last one lands on 1. At the radius itself the alpha is 0.27, half of 0.54.
  for (int i = 0; i <= 12; i++) {
    const double distance = radius + (i - 6) * blur / 2;
    shadow.setColorAt(
        distance / end,
        QColor::fromRgbF(0, 0, 0, float(0.54 * 0.5 * std::erfc((radius - distance) / blur / M_SQRT2))));
  }
  painter.setBrush(shadow);
  painter.drawEllipse(inner);

  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(dark ? QColor(255, 255, 255, 18) : QColor(0, 0, 0, 18), 1));
  // A pen is centred on its path, so half a pixel inwards keeps the whole line on the inner disc.
  painter.drawEllipse(inner.adjusted(0.5, 0.5, -0.5, -0.5));
}
