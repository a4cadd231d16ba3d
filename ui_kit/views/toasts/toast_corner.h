#pragma once

#include <QObject>

class OverlayLayer;
class QQuickItem;

/// Shows the notices in a window, from the first one on that is raised while the person uses it. They lie as
/// far right as nothing is pressed or read; where all is in use, beside what the hand is at.
class ToastCorner : public QObject {
  Q_OBJECT

 public:
  explicit ToastCorner(OverlayLayer* overlay);

 private:
  void update();
  void place();

  OverlayLayer* overlay_;
  QQuickItem* host_ = nullptr;
  bool isPlaced_ = false;  ///< They stay where the first one lies.
};
