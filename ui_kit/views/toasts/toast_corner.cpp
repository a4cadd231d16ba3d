#include "ui_kit/views/toasts/toast_corner.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

namespace {

constexpr double kHighest = 88;  // Below the buttons that every page has at its top.
constexpr double kMargin = 16;
constexpr double kNotice = 100;  ///< the height of one that says much

void collectTexts(const QQuickItem& item, const QQuickItem& notices, QList<QRectF>& places) {
  if (!item.isVisible() || &item == &notices) return;
  if (item.inherits("QQuickText") && !item.property("text").toString().isEmpty())
    places << item.mapRectToScene(item.boundingRect());
  for (const QQuickItem* child : item.childItems()) collectTexts(*child, notices, places);
}

/// The largest part of a column in which nothing is pressed or read.
QRectF freeRoom(const QQuickItem& notices, const QRectF& column) {
  const QQuickItem& page = *notices.window()->contentItem();
  QList<QRectF> taken;
  collectTexts(page, notices, taken);
  for (const QQuickItem* control : TabStops::in(page))
    if (!notices.isAncestorOf(control)) taken << control->mapRectToScene(control->boundingRect());
  taken.removeIf([&](const QRectF& place) { return !place.intersects(column); });
  std::ranges::sort(taken, {}, &QRectF::top);
  taken << QRectF(column.bottomLeft(), QSizeF());
  QRectF best(column.topLeft(), QSizeF(column.width(), 0));
  double top = column.top();
  for (const QRectF& place : taken) {
    if (place.top() - top > best.height()) best = {column.left(), top, column.width(), place.top() - top};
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
  const double width = host_->width() + kMargin, height = overlay_->height();
  const QRectF atEdge(overlay_->width() - width, kHighest, host_->width(), height - kHighest);
  QRectF room = freeRoom(*host_, atEdge);
  // Where all is in use, that is what the hand is at.
  const Hand* hand = WindowServices::of(overlay_->window()).hand;
  const bool isInTheWay = room.height() < kNotice && hand->place().x() > atEdge.left();
  if (isInTheWay) {
    room = freeRoom(*host_, atEdge.translated(-width, 0));
    if (room.height() < kNotice) room.moveTop(kHighest);
  }
  host_->setProperty("aside", isInTheWay ? width + kMargin : kMargin);
  host_->setProperty("firstPlace", std::min(room.top(), height - kNotice));
}
