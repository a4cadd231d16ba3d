#pragma once

#include <QtQml/qqmlregistration.h>

#include <QGuiApplication>
#include <functional>

/// What a click on an item of a list means, by the keys that are down now.
class SelectionModifiers : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Ctrl: the item joins the selection.
  Q_INVOKABLE static bool isAdditive() { return isDown(Qt::ControlModifier); }
  /// Shift: the selection reaches up to the item.
  Q_INVOKABLE static bool isRange() { return isDown(Qt::ShiftModifier); }

 private:
  static bool isDown(Qt::KeyboardModifier key) {
    return QGuiApplication::queryKeyboardModifiers().testFlag(key);
  }
};
