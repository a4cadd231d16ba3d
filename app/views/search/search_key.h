#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/window/window_services.h"

/// Hears Ctrl+P, also with Shift, wherever the focus is in its window and also while a page covers it.
class SearchKey : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 Q_SIGNALS:
  void pressed();

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override {
    QQuickItem::itemChange(change, value);
    if (change != ItemSceneChange) return;
    keys_.reset();
    if (!value.window) return;
    keys_ = WindowServices::of(value.window).keys->addEarly([this](const QKeyEvent& key, bool) {
      return use(key);
    });
  }

 private:
  bool use(const QKeyEvent& key) {
    const auto modifiers = key.modifiers() & ~Qt::ShiftModifier;
    if (!isEnabled() || key.type() != QEvent::KeyPress || key.key() != Qt::Key_P ||
        modifiers != Qt::ControlModifier)
      return false;
    if (!key.isAutoRepeat()) Q_EMIT pressed();
    return true;
  }

  KeyRouter::Registration keys_;
};
