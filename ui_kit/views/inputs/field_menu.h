#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/views/menus/action_item.h"

/// What a text field offers at a click with the right button.
class FieldMenu : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Opens it at a point of the field, a TextEdit or a TextInput, below other entries.
  Q_INVOKABLE static void open(QQuickItem* field, QPointF at) { open(field, at, {}); }
  static void open(QQuickItem* field, QPointF at, ActionGroups groups);
};
