#pragma once

#include <QObject>
#include <QRectF>
#include <QTimer>
#include <tuple>

class OverlayLayer;
class QQuickItem;
struct NoticeSurroundings;
/// What notices cover: text fields, the hand, and how many other things that are pressed or read.
using NoticeCost = std::tuple<qsizetype, bool, qsizetype>;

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
  void moveIn(const NoticeSurroundings& places);

  OverlayLayer* overlay_;
  QQuickItem* host_ = nullptr;
  bool isPlaced_ = false;
  QRectF place_;  ///< of all of them
  NoticeCost cost_;
  QTimer watch_;
};
