#pragma once

#include <QQuickItem>
#include <memory>

#include "ui_kit/window/key_router.h"

/// While it lives, neither pointer nor keys reach anything in its window, dialogs included. It can't be seen
/// until it says something.
class WindowCover : public QQuickItem {
  Q_OBJECT

 public:
  explicit WindowCover(QQuickWindow* window);

  /// Covers the window with a loading screen.
  void say(const QString& title, const QString& message);

 protected:
  void mousePressEvent(QMouseEvent*) override {}
  void wheelEvent(QWheelEvent*) override {}

 private:
  KeyRouter::Registration keys_;
};
