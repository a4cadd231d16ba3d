#pragma once

#include <QObject>

class OverlayLayer;
class QQuickItem;

/// Shows the notices in a window, from the first one on that is raised while the person uses it.
class ToastCorner : public QObject {
  Q_OBJECT

 public:
  explicit ToastCorner(OverlayLayer* overlay);

 private:
  void update();

  OverlayLayer* overlay_;
  QQuickItem* host_ = nullptr;
};
