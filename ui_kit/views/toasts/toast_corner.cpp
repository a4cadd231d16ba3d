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
constexpr double kMargin = 16, kGap = 8, kHand = 60;
constexpr QSizeF kNotice{320, 80};  ///< one with a title

void collectRead(const QQuickItem& item, const QQuickItem& notices, QList<QRectF>& places) {
  if (!item.isVisible() || &item == &notices) return;
  const bool isText = item.inherits("QQuickText") && !item.property("text").toString().isEmpty();
  if (isText || item.property("keepsNoticesOff").toBool()) places << item.mapRectToScene(item.boundingRect());
  for (const QQuickItem* child : item.childItems()) collectRead(*child, notices, places);
}

/// Where something is pressed or read, from the top down.
QList<QRectF> usedPlaces(const QQuickItem& notices, const QRectF& hand) {
  const QQuickItem& page = *notices.window()->contentItem();
  QList places{hand};
  collectRead(page, notices, places);
  for (const QQuickItem* control : TabStops::in(page))
    if (!notices.isAncestorOf(control)) places << control->mapRectToScene(control->boundingRect());
  std::ranges::sort(places, {}, &QRectF::top);
  return places;
}

/// The largest free part of a column.
QRectF freeRoom(const QList<QRectF>& used, const QRectF& column) {
  QRectF best(column.topLeft(), QSizeF(column.width(), 0));
  double top = column.top();
  const auto endAt = [&](double end) {
    if (end - top > best.height()) best = {column.left(), top, column.width(), end - top};
  };
  for (const QRectF& place : used) {
    if (!place.adjusted(-kGap, 0, kGap, 0).intersects(column)) continue;
    endAt(place.top());
    top = std::max(top, place.bottom());
  }
  endAt(column.bottom());
  return best;
}

/// As near to the right edge as there is room. Where all is in use, it covers as few things as it can, and
/// not what the hand is at.
QRectF roomFor(const QList<QRectF>& used, QSizeF window, const QRectF& hand) {
  const double edge = window.width() - kMargin;
  std::vector ends{edge};
  for (const QRectF& place : used)
    if (place.left() - kGap < edge && place.left() > kNotice.width()) ends.push_back(place.left() - kGap);
  std::ranges::sort(ends, std::greater());
  QRectF best({edge - kNotice.width(), kHighest}, kNotice);
  auto fewest = used.size() + 1;
  for (const double end : ends) {
    const double left = end - kNotice.width();
    const QRectF room = freeRoom(used, {left, kHighest, kNotice.width(), window.height() - kHighest});
    if (room.height() >= kNotice.height()) return room;
    for (const QRectF& above : used) {
      const QRectF place({left, std::max(kHighest, above.bottom())}, kNotice);
      const auto covered =
          std::ranges::count_if(used, [&](const QRectF& it) { return it.intersects(place); });
      if (covered >= fewest || place.intersects(hand) || place.bottom() > window.height()) continue;
      fewest = covered;
      best = place;
    }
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
  const QSizeF window = overlay_->size();
  const QRectF hand = QRectF(WindowServices::of(overlay_->window()).hand->place(), QSizeF())
                          .adjusted(-kHand, -kHand, kHand, kHand);
  const QRectF room = roomFor(usedPlaces(*host_, hand), window, hand);
  host_->setProperty("aside", window.width() - room.right());
  host_->setProperty("firstPlace", std::min(room.top(), window.height() - kNotice.height()));
}
