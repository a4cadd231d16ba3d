#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/views/values/step_burst.h"

/// What a slim slider from 0 to 1 does with the pointer, the wheel and keys. While it is moved it shows the
/// place under the hand, whatever `value` says.
class VolumeSliderArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double value READ value WRITE setValue NOTIFY valueChanged)
  Q_PROPERTY(Qt::Orientation axis MEMBER axis_ NOTIFY inputsChanged)
  /// How far one key press or one turn of the wheel moves it.
  Q_PROPERTY(double step MEMBER step_ NOTIFY inputsChanged)
  /// A place where the pointer snaps in, and that no step leaps over. NaN: none.
  Q_PROPERTY(double notch MEMBER notch_ NOTIFY inputsChanged)

  Q_PROPERTY(double position READ position NOTIFY positionChanged)
  Q_PROPERTY(bool dragging READ dragging NOTIFY positionChanged)

 public:
  explicit VolumeSliderArea(QQuickItem* parent = nullptr);

  double value() const { return value_; }
  void setValue(double value);
  double position() const { return held_.value_or(std::clamp(value_, 0.0, 1.0)); }
  bool dragging() const { return held_.has_value(); }

  Q_INVOKABLE void stepBy(int steps);
  /// Ends a change that is still running. The view calls it when it is removed, so that no value gets lost.
  Q_INVOKABLE void commit();

 Q_SIGNALS:
  /// A drag, a click or a run of steps begins.
  void changeStart();
  void changed(double value);
  /// It is over: store the value.
  void changeEnd(double value);
  void inputsChanged();
  void positionChanged();
  /// Also while it is moved: screen readers hear by this name that the position is another.
  void valueChanged();

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override;
  void wheelEvent(QWheelEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override { burst_.keyReleased(*event); }
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  void begin();
  void tellPosition();
  void set(double value);
  void setFromPointer(QPointF at);

  double value_ = 0;
  Qt::Orientation axis_ = Qt::Horizontal;
  double step_ = 0.05;
  double notch_ = qQNaN();
  std::optional<double> held_;
  double told_ = 0;
  std::optional<QPointF> press_;  // Known from the press to the first movement.
  StepBurst burst_;
};
