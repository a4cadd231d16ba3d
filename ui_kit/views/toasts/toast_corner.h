#pragma once

#include <QObject>
#include <QRectF>

class OverlayLayer;
class QQuickItem;

/// Shows the notices in a window, from the first one on that is raised while the person uses it. They lie as
/// far right as nothing is pressed or read: no text, nothing that Tab leads to, and no view that says
/// `keepsNoticesOff`. Where all is in use, they cover as few things as they can, and no text field.
class ToastCorner : public QObject {
  Q_OBJECT

 public:
  explicit ToastCorner(OverlayLayer* overlay);

 private:
  void update();
  void place();

  OverlayLayer* overlay_;
  QQuickItem* host_ = nullptr;
  bool isPlaced_ = false;  ///< They stay where the first one lies, unless they reach a text field.
  QRectF place_;           ///< of all of them
};
