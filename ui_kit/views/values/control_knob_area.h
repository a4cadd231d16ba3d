#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

/// What a rotary knob from 0 to 1 does with the pointer and keys. 200 pixels to the right or up turn it from
/// end to end.
class ControlKnobArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double value MEMBER value_ NOTIFY valueChanged)
  /// The value as the knob shows it, in hundredths.
  Q_PROPERTY(double snapped READ snapped NOTIFY valueChanged)

 public:
  explicit ControlKnobArea(QQuickItem* parent = nullptr);

  double snapped() const { return snap(value_); }
  Q_INVOKABLE void stepBy(int steps) { Q_EMIT changed(snap(snapped() + steps * 0.01)); }

 Q_SIGNALS:
  void changed(double value);
  void valueChanged();

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  static double snap(double value) { return std::round(std::clamp(value, 0.0, 1.0) * 100) / 100; }

  double value_ = 0;
  double dragged_ = 0;
  QPointF last_;
};
