#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>
#include <limits>

#include "ui_kit/views/values/slider_scale.h"
#include "ui_kit/views/values/step_burst.h"

/// What a control slider does: its values, the pointer on its track (the lowest 12 pixels) and its keys.
/// `value` stays the caller's: answer `changed` by giving the new one.
class ControlSliderArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double value READ value WRITE setValue NOTIFY valueChanged)
  Q_PROPERTY(double min READ min WRITE setMin NOTIFY inputsChanged)
  Q_PROPERTY(double max READ max WRITE setMax NOTIFY inputsChanged)
  /// The distance between two values, also that of a key press.
  Q_PROPERTY(double step READ step WRITE setStep NOTIFY inputsChanged)
  Q_PROPERTY(QString unit READ unit WRITE setUnit NOTIFY inputsChanged)
  /// Decimals of values that aren't whole. Below 0: as many as the step needs, at most 1.
  Q_PROPERTY(int fractionDigits READ fractionDigits WRITE setFractionDigits NOTIFY inputsChanged)
  /// Spreads a range of decibels as a fader does.
  Q_PROPERTY(bool dbCurve READ dbCurve WRITE setDbCurve NOTIFY inputsChanged)
  Q_PROPERTY(bool showNotch MEMBER showNotch_ NOTIFY inputsChanged)
  /// The value that the handle snaps to. Without one it lies at four fifths of the range.
  Q_PROPERTY(double notch READ notch WRITE setNotch NOTIFY inputsChanged)

  Q_PROPERTY(bool dragging READ dragging NOTIFY draggingChanged)
  Q_PROPERTY(double position READ position NOTIFY inputsChanged)
  Q_PROPERTY(double notchPosition READ notchPosition NOTIFY inputsChanged)
  Q_PROPERTY(bool atNotch READ atNotch NOTIFY inputsChanged)
  Q_PROPERTY(QString valueText READ valueText NOTIFY inputsChanged)

 public:
  static constexpr double trackHeight = 12, handleWidth = 20, notchReach = 6;

  explicit ControlSliderArea(QQuickItem* parent = nullptr);

  /// A step of +1 or -1.
  Q_INVOKABLE void stepBy(int steps);
  /// Ends a gesture that is still running. The view calls it when it is removed, so that no value gets lost.
  Q_INVOKABLE void endGesture();

  double value() const { return value_; }
  void setValue(double value);
  double min() const { return scale_.min; }
  double max() const { return scale_.max; }
  double step() const { return scale_.step; }
  QString unit() const { return scale_.unit; }
  int fractionDigits() const { return scale_.fractionDigits; }
  bool dbCurve() const { return scale_.curve != nullptr; }
  double notch() const;
  void setMin(double value) { set(scale_.min, value); }
  void setMax(double value) { set(scale_.max, value); }
  void setStep(double value) { set(scale_.step, value); }
  void setUnit(const QString& value) { set(scale_.unit, value); }
  void setFractionDigits(int value) { set(scale_.fractionDigits, value); }
  void setDbCurve(bool value) { set(scale_.curve, value ? &DbCurve::standard() : nullptr); }
  void setNotch(double value) { set(notch_, value); }

  bool dragging() const { return dragging_; }
  double position() const { return scale_.position(value_); }
  double notchPosition() const { return scale_.position(notch()); }
  bool atNotch() const { return scale_.normalize(value_) == scale_.normalize(notch()); }
  QString valueText() const { return scale_.format(scale_.normalize(value_)); }

 Q_SIGNALS:
  /// A gesture begins: a drag, a click, or a run of key presses.
  void changeStart(double value);
  void changed(double value);
  /// The gesture is over: store the value.
  void changeEnd(double value);
  /// Screen readers hear of it by this name.
  void valueChanged();
  void inputsChanged();
  void draggingChanged();

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { endGesture(); }
  void mouseUngrabEvent() override { endGesture(); }
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override { burst_.keyReleased(*event); }
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  template <class T>
  void set(T& member, const std::type_identity_t<T>& value) {
    if (member == value) return;
    member = value;
    Q_EMIT inputsChanged();
  }
  void beginGesture();
  void setFromPointer(double x);
  void emitValue(double value);
  void bumpBurst();
  double current() const { return lastEmitted_.value_or(scale_.normalize(value_)); }

  SliderScale scale_;
  double value_ = 0;
  bool showNotch_ = false;
  double notch_ = std::numeric_limits<double>::quiet_NaN();
  bool dragging_ = false;
  std::optional<double> lastEmitted_;
  StepBurst burst_;
};
