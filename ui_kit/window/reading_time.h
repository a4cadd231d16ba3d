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
  /// While a hand that set out too early is on its way, it means what was there before.
  Q_PROPERTY(bool aimedAt MEMBER isAimedAt_ WRITE setAimedAt NOTIFY aimedAtChanged)

 public:
  explicit ReadingTime(QObject* parent = nullptr) : ReadingTime(SystemClock::instance(), parent) {}
  explicit ReadingTime(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}
  ~ReadingTime() override { stop(); }

  /// Something has come up, or somebody has pressed there too early. `isAskedFor`: it was expected.
  Q_INVOKABLE void begin(bool isAskedFor = false);
  void setAimedAt(bool isAimedAt);
  /// It was asked for.
  void end();
  bool isOver() const { return !isRunning_; }
  /// Whether nothing has come up so recently that it takes no press yet.
  static bool isAllRead() { return running_ == 0; }

 Q_SIGNALS:
  void changed();
  void aimedAtChanged();

 private:
  void stop();

  static inline int running_ = 0;

  Clock& clock_;
  Clock::Timer left_;
  bool isRunning_ = false, isAimedAt_ = false;
};
