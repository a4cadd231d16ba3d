/*
 * Paints a mark of two arcs, three bars and two dots, with a brighter band that crosses it as
 * `progress_` grows. paint() scales one shared outline into the item and fills it with a gradient,
 * and the changed signal asks for a repaint.
 */
#include "app/views/shell/window/loading_mark.h"

#include <QPainterPath>
#include <cmath>

namespace {

constexpr double side = 80;       // The mark's own box.
constexpr double reach = 48;      // Half the width of the band with its slopes.
constexpr double overshoot = 34;  // How far outside the mark the band begins and ends.
constexpr double restOpacity = 0.45, peakOpacity = 0.85;

QPainterPath outlined(const QPainterPath& line, double width) {
  QPainterPathStroker pen;
  pen.setWidth(width);
  pen.setCapStyle(Qt::RoundCap);
  return pen.createStroke(line);
}

const QPainterPath& markPath() {
  static const QPainterPath path = [] {
    QPainterPath rings, bars, mark;
    const QRectF ring(7, 7, 66, 66);
    // Each arc runs 136 degrees clockwise, from 23 to -113 and from 203 to 67. The two gaps of 44
    // degrees are centred on 45 and 225, where the dots sit.
    for (const double start : {23., 203.}) {
      rings.arcMoveTo(ring, start);
      rings.arcTo(ring, start, -136);
    }
    for (const auto& [x, top, bottom] : {std::tuple(25.5, 34., 46.), {40., 25.5, 54.5}, {54.5, 34., 46.}}) {
      bars.moveTo(x, top);
      bars.lineTo(x, bottom);
    }
    // With the odd-even rule, overlapping outlines would cut holes.
    mark.setFillRule(Qt::WindingFill);
    mark.addPath(outlined(rings, 6));
    mark.addPath(outlined(bars, 7));
    mark.addEllipse(QPointF(63.33, 16.67), 4.75, 4.75);
    mark.addEllipse(QPointF(16.67, 63.33), 4.75, 4.75);
    return mark;
  }();
  return path;
}

}  // namespace

LoadingMark::LoadingMark(QQuickItem* parent) : PictureItem(parent) {
  connect(this, &LoadingMark::changed, this, &LoadingMark::repaint);
}

void LoadingMark::paint(QPainter& painter) const {
  // An item of 160 by 120 gets a scale of 1.5 and a margin of 20 left and right.
  const double scale = std::min(width(), height()) / side;
  painter.translate((width() - side * scale) / 2, (height() - side * scale) / 2);
  painter.scale(scale, scale);
  // Gives -34 at progress 0 and 114 at progress 1.
  const double center = progress_ * (side + 2 * overshoot) - overshoot;
  QLinearGradient band(center - reach, 0, center + reach, 0);
  for (int i = 0; i <= 12; i++) {
    const double distance = (i / 6. - 1) * reach;
    QColor color = color_;
    // A bell curve: 0.85 in the middle, about 0.58 halfway out and 0.454 at the ends, close enough
    // to the resting opacity to leave no visible edge.
    color.setAlphaF(float(restOpacity + (peakOpacity - restOpacity) * std::exp(-distance * distance / 512)));
    band.setColorAt(i / 12., color);
  }
  painter.fillPath(markPath(), band);
}
