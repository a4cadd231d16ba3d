/*
 * Paints a playhead as a head that tapers to a tip, with a line running on from it to the bottom
 * of the item. The measures come from the row of metrics that look_ picks, and a change of look or
 * theme asks for a new picture.
 */
#include "ui_kit/views/editor/timeline/markers/playhead_shape.h"

#include "ui_kit/theme/theme.h"

PlayheadShape::PlayheadShape(QQuickItem* parent) : PictureItem(parent) {
  setWidth(metrics[look_].width);
  connect(&Theme::instance(), &Theme::changed, this, &PlayheadShape::repaint);
}

void PlayheadShape::setLook(Look look) {
  if (look == look_) return;
  look_ = look;
  setWidth(metrics[look_].width);
  repaint();
  Q_EMIT lookChanged();
}

void PlayheadShape::paint(QPainter& painter) const {
  const TimelinePlayheadMarkerMetrics& size = metrics[look_];
  const double middle = size.width / 2;
  const QColor color = QColor::fromRgb(Theme::instance().dark() ? 0xFFFCFCFC : 0xFF303030);
  // An item that ends above `top` gets no column, as its height would be negative.
  const auto column = [&](double width, double top, const QColor& fill) {
    if (top < height()) painter.fillRect(QRectF(middle - width / 2, top, width, height() - top), fill);
  };
  // The halo goes first, or it would cover the line.
  column(size.haloWidth, size.haloTop, Theme::instance().bg0());
  column(size.lineWidth, size.tipY, color);
  const QPointF head[] = {{0, 0},
                          {size.width, 0},
                          {size.width, size.headHeight},
                          {middle + size.tipHalfWidth, size.tipY},
                          {middle - size.tipHalfWidth, size.tipY},
                          {0, size.headHeight}};
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawPolygon(head, std::size(head));
}
