#pragma once

#include <QtQml/qqmlregistration.h>

#include <QApplication>

/// The system's sound for a key that can't do anything.
class AlertSound : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  using QObject::QObject;

  Q_INVOKABLE static void play() { QApplication::beep(); }
};
