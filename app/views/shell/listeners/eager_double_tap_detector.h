#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "core/waiting/clock.h"

/// Tells of every tap at once, and also of a double tap when it follows another within 300 ms. A third tap
/// begins a new pair.
///
///   onClicked: taps.handle()
///   EagerDoubleTapDetector { id: taps; onTap: root.select(); onDoubleTap: root.rename() }
class EagerDoubleTapDetector : public QObject {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit EagerDoubleTapDetector(QObject* parent = nullptr, Clock& clock = SystemClock::instance())
      : QObject(parent), clock_(clock) {}

  Q_INVOKABLE void handle();

 Q_SIGNALS:
  void tap();
  void doubleTap();

 private:
  Clock& clock_;
  std::optional<qint64> lastTap_;
};
