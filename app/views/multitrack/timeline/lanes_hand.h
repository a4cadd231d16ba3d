#pragma once

#include <QQuickItem>

#include "app/views/multitrack/timeline/multitrack_viewport.h"

/// Lies over the lanes and takes what moves the whole view: the wheel, a pinch, the middle button. Everything
/// else goes through to what lies below.
class LanesHand : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MultitrackViewport* view MEMBER view_ REQUIRED)
  /// Scrolls up and down as far as it can; otherwise the wheel pans.
  Q_PROPERTY(bool lanesScroll MEMBER lanesScroll_)

 public:
  explicit LanesHand(QQuickItem* parent = nullptr);

 protected:
  void wheelEvent(QWheelEvent* event) override;
  bool event(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { view_->setPulling(false); }
  void mouseUngrabEvent() override { view_->setPulling(false); }

 private:
  MultitrackViewport* view_ = nullptr;
  bool lanesScroll_ = false;
  double pulledFrom_ = 0;
  double pinchScale_ = 1;
};
