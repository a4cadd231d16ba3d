#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/window/key_router.h"

/// Escape, for what is under way in a view: nobody else hears it meanwhile, also not the view with the focus.
class EscapeKey : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickItem* view MEMBER view_ REQUIRED)
  Q_PROPERTY(bool enabled READ isEnabled WRITE setEnabled NOTIFY enabledChanged)

 public:
  bool isEnabled() const { return registration_ != nullptr; }
  void setEnabled(bool enabled);

 Q_SIGNALS:
  void enabledChanged();
  void pressed();

 private:
  QQuickItem* view_ = nullptr;
  KeyRouter::Registration registration_;
};
