#pragma once

#include <QtQml/qqmlregistration.h>

#include <QMouseEvent>
#include <QQuickItem>
#include <QQuickWindow>

/// The second press of a double click does nothing in it: the first has put something else there.
class ClicksOnce : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit ClicksOnce(QQuickItem* parent = nullptr) : QQuickItem(parent) { setFiltersChildMouseEvents(true); }

 protected:
  bool childMouseEventFilter(QQuickItem*, QEvent* event) override {
    if (event->type() != QEvent::MouseButtonDblClick) return false;
    if (QQuickItem* pressed = window()->mouseGrabberItem()) pressed->ungrabMouse();
    return true;
  }
};
