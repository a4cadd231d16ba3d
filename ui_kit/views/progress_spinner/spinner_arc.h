#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QPainter>
#include <QQuickPaintedItem>
#include <algorithm>
#include <cmath>

/// One picture of a spinner: an arc that grows and shrinks while it runs round its track.
class SpinnerArc : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(double stroke MEMBER stroke_ NOTIFY changed)
  /// From 0 to 1 through one round; 1 looks like 0.
  Q_PROPERTY(double phase MEMBER phase_ NOTIFY changed)

 public:
  SpinnerArc() {
    setAntialiasing(true);
    connect(this, &SpinnerArc::changed, this, [this] { update(); });
  }

  void paint(QPainter* painter) override {
    const QRectF circle = boundingRect().adjusted(stroke_ / 2, stroke_ / 2, -stroke_ / 2, -stroke_ / 2);
    painter->setPen(QPen(QColor::fromRgba(0x20808080), stroke_));
    painter->drawEllipse(circle);
    const auto eased = [](double t) { return 0.5 - std::cos(std::clamp(t, 0., 1.) * M_PI) / 2; };
    const double longest = 270, head = longest * eased(2 * phase_), tail = longest * eased(2 * phase_ - 1);
    const double start = tail + (720 - longest) * phase_, sweep = std::max(4., head - tail);
    painter->setPen(QPen(color_, stroke_, Qt::SolidLine, Qt::RoundCap));
    painter->drawArc(circle, int((90 - start) * 16), int(-sweep * 16));
  }

 Q_SIGNALS:
  void changed();

 private:
  QColor color_;
  double stroke_ = 1;
  double phase_ = 0;
};
