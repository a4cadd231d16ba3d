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

  /// Makes the action of a click. Ctrl wins over Shift.
  static std::function<void()> selectionAwareTap(std::function<void()> plain,
                                                 std::function<void(bool additive)> modified) {
    return [plain = std::move(plain), modified = std::move(modified)] {
      if (isAdditive() || isRange())
        modified(isAdditive());
      else
        plain();
    };
  }

 private:
  static bool isDown(Qt::KeyboardModifier key) {
    return QGuiApplication::queryKeyboardModifiers().testFlag(key);
  }
};
