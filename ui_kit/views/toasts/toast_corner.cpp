#include "ui_kit/views/toasts/toast_corner.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

namespace {

/// The top of the largest part of the column in which nothing can be pressed.
double topOfFreeRoom(const QQuickItem& notices, const QRectF& column) {
  QList<QRectF> pressed;
  for (const QQuickItem* control : TabStops::in(*notices.window()->contentItem()))
    if (const QRectF place = control->mapRectToScene(control->boundingRect());
        place.intersects(column) && !notices.isAncestorOf(control))
      pressed << place;
  std::ranges::sort(pressed, {}, &QRectF::top);
  pressed << QRectF(column.bottomLeft(), QSizeF());
  double top = column.top(), best = top, most = 0;
  for (const QRectF& place : pressed) {
    if (place.top() - top > most) std::tie(best, most) = std::pair(top, place.top() - top);
    top = std::max(top, place.bottom());
  }
  return best;
}

}  // namespace

ToastCorner::ToastCorner(OverlayLayer* overlay) : QObject(overlay), overlay_(overlay) {
  connect(&OrvoToast::instance(), &QAbstractItemModel::rowsInserted, this, &ToastCorner::update);
  connect(&OrvoToast::instance(), &QAbstractItemModel::rowsRemoved, this, &ToastCorner::place);
  // A notice may be older than the window.
  connect(overlay->window(), &QWindow::activeChanged, this, &ToastCorner::update);
}

void ToastCorner::update() {
  place();
  if (host_ || OrvoToast::instance().rowCount() == 0) return;
  if (WindowServices::currentWindow() != overlay_->window()) return;
  QQmlEngine* engine = engineOf(overlay_->window());
  if (!engine) return;
  QQmlComponent view(engine, viewFile("Kit", "ToastHost"));
  host_ = createView(view, overlay_, {{"z", OverlayLayer::toastLevel}});
  place();
}

void ToastCorner::place() {
  const bool wasPlaced = std::exchange(isPlaced_, host_ && OrvoToast::instance().rowCount() > 0);
  if (wasPlaced || !isPlaced_) return;
  constexpr double highest = 88;  // Below the buttons that every page has at its top.
  host_->setProperty("firstPlace", topOfFreeRoom(*host_, {host_->x(), highest, host_->width(),
                                                          overlay_->height() - highest}));
}
