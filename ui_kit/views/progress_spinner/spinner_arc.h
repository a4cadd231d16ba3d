/*
 * Draws a faint track and an arc whose place follows from the clock alone, so a late frame doesn't
 * slow it down. While the item is visible, each beat of Motion asks for a repaint; hiding it cuts
 * that connection.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QPainter>
#include <QQuickPaintedItem>
#include <algorithm>
#include <cmath>

#include "core/waiting/clock.h"
#include "ui_kit/theme/motion.h"

/// An arc that grows and shrinks while it runs round its track.
class SpinnerArc : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(double stroke MEMBER stroke_ NOTIFY changed)

 public:
  SpinnerArc() {
    setAntialiasing(true);
    connect(this, &SpinnerArc::changed, this, [this] { update(); });
    turn(true);
  }

  void paint(QPainter* painter) override {
    const QRectF circle = boundingRect().adjusted(stroke_ / 2, stroke_ / 2, -stroke_ / 2, -stroke_ / 2);
    painter->setPen(QPen(QColor::fromRgba(0x20808080), stroke_));
    painter->drawEllipse(circle);
    constexpr double kRound = 1600;  // ms
    const double phase = std::fmod(double(SystemClock::instance().elapsed()), kRound) / kRound;
    const auto eased = [](double t) { return 0.5 - std::cos(std::clamp(t, 0., 1.) * M_PI) / 2; };
    // The head runs in the first half of a round, the tail in the second. At phase 0.25 they are
    // at 135 and 0, at 0.5 at 270 and 0, at 1 both at 270.
    const double longest = 270, head = longest * eased(2 * phase), tail = longest * eased(2 * phase - 1);
    // In one round the tail adds 270 degrees and the phase 450: two full turns, so the next round
    // begins without a jump.
    const double start = tail + (720 - longest) * phase, sweep = std::max(4., head - tail);
    painter->setPen(QPen(color_, stroke_, Qt::SolidLine, Qt::RoundCap));
    painter->drawArc(circle, int((90 - start) * 16), int(-sweep * 16));
  }

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override {
    if (change == ItemVisibleHasChanged) turn(value.boolValue);
    QQuickPaintedItem::itemChange(change, value);
  }

 Q_SIGNALS:
  void changed();

 private:
  void turn(bool turns) {
    disconnect(turning_);
    if (turns) turning_ = connect(&Motion::instance(), &Motion::beat, this, [this] { update(); });
  }

  QColor color_;
  double stroke_ = 1;
  QMetaObject::Connection turning_;
};
