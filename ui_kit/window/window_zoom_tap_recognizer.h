#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QPointF>
#include <optional>

#include "core/waiting/clock.h"

/// Finds the double click that zooms a window: a second tap within 300 ms of the first and less than 100
/// pixels from it. A third one begins a new pair.
class WindowZoomTapRecognizer : public QObject {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit WindowZoomTapRecognizer(QObject* parent = nullptr, Clock& clock = SystemClock::instance())
      : QObject(parent), clock_(clock) {}

  /// `position` is on the screen, not in the window.
  Q_INVOKABLE void tapUp(QPointF position);

 Q_SIGNALS:
  void zoom();

 private:
  struct Tap {
    QPointF position;
    qint64 time;
  };

  Clock& clock_;
  std::optional<Tap> first_;
};
