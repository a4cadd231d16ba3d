#pragma once

#include <QObject>
#include <QRectF>
#include <QTimer>

class OverlayLayer;
class QQuickItem;

/// Shows the notices in a window, from the first one on that is raised while the person uses it. They lie as
/// far right as nothing is pressed or read: no text, nothing that Tab leads to, and no view that says
/// `keepsNoticesOff`. Where all is in use, they cover as few things as they can, and no text field. They stay
/// there until something comes up under them that they can give way to.
class ToastCorner : public QObject {
  Q_OBJECT

 public:
  explicit ToastCorner(OverlayLayer* overlay);

 private:
  void update();
  void place();
  void makeWay();
  void moveTo(const QRectF& room);

  OverlayLayer* overlay_;
  QQuickItem* host_ = nullptr;
  bool isPlaced_ = false;
  QRectF place_;           ///< of all of them
  QList<QRectF> covered_;  ///< by them, when that was last looked at
  QTimer watch_;
};
