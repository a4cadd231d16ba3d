#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/waiting/clock.h"

/// No press, and no key, that was on its way already is meant for what comes up by itself, nor for a
/// question: both take none before they could be read.
class ReadingTime : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool over READ isOver NOTIFY changed)

 public:
  explicit ReadingTime(QObject* parent = nullptr) : ReadingTime(SystemClock::instance(), parent) {}
  explicit ReadingTime(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}
  ~ReadingTime() override { stop(); }

  /// Something has come up, or somebody has pressed there too early.
  Q_INVOKABLE void begin();
  /// A hand that sets out too early means what was there before, until it rests. Nobody moves for two seconds
  /// without having read it.
  Q_INVOKABLE void handMoves();
  /// It was asked for.
  void end();
  bool isOver() const { return !left_; }
  /// Whether nothing has come up so recently that it takes no press yet.
  static bool isAllRead() { return running_ == 0; }

 Q_SIGNALS:
  void changed();

 private:
  void lastUntil(qint64 time);
  void stop();

  static inline int running_ = 0;

  Clock& clock_;
  Clock::Timer left_;
  qint64 began_ = 0, until_ = 0;
};
