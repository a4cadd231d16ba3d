#pragma once

#include <QtQml/qqmlregistration.h>

#include <QBasicTimer>
#include <QElapsedTimer>
#include <QQuickItem>
#include <limits>

#include "ui_kit/views/values/peak_hold.h"

/// A thin level meter with a mark at the highest recent level. Made to be fed with every frame.
class LevelMeterBar : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// From 0 to 1. NaN (the start value) means no signal: an empty rail.
  Q_PROPERTY(double level READ level WRITE setLevel RESET resetLevel NOTIFY levelChanged)

 public:
  explicit LevelMeterBar(QQuickItem* parent = nullptr);

  double level() const { return hold_.level().value_or(std::numeric_limits<double>::quiet_NaN()); }
  void setLevel(double level);
  void resetLevel() { setLevel(std::numeric_limits<double>::quiet_NaN()); }
  double peak() const { return hold_.peak(); }
  bool isAnimating() const { return ticker_.isActive(); }
  /// The meter's colour at a fraction of its length.
  static QColor colorAt(double fraction);

 Q_SIGNALS:
  void levelChanged();

 protected:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  void redrawRail();

  PeakHold hold_;
  QBasicTimer ticker_;
  QElapsedTimer sinceTick_;
  double drawnPeak_ = 0;
  bool railStale_ = true;
};
