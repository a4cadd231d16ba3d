#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/window/window_services.h"

/// For views that take single letters: whether those are part of what somebody types.
class Typing : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Whether a key went into a text of the item's window within so many milliseconds.
  Q_INVOKABLE static bool wasWithin(int milliseconds, const QQuickItem* item) {
    return WindowServices::of(item->window()).keys->hasTypedWithin(milliseconds);
  }
};
