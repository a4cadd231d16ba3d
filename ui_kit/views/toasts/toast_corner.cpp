#include "ui_kit/views/toasts/toast_corner.h"

#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/press_monitor.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

namespace {

constexpr double kHighest = 88;  // Below the buttons that every page has at its top.
constexpr double kMargin = 16, kGap = 8, kHand = 60;
constexpr QSizeF kNotice{320, 80};  ///< one with a title

struct Places {
  QList<QRectF> used;  ///< Something is pressed or read there. From the top down.
  QList<QRectF> fields;
  QRectF hand;
};

void collectRead(const QQuickItem& item, const QQuickItem& notices, Places& places) {
  if (!item.isVisible() || &item == &notices) return;
  const QRectF place = item.mapRectToScene(item.boundingRect());
  const bool isText = item.inherits("QQuickText") && !item.property("text").toString().isEmpty();
  if (isText || item.property("keepsNoticesOff").toBool()) places.used << place;
  if (qobject_cast<const FieldScope*>(&item)) places.fields << place;
  for (const QQuickItem* child : item.childItems()) collectRead(*child, notices, places);
}

Places placesAround(const QQuickItem& notices) {
  const QQuickItem& page = *notices.window()->contentItem();
  const QPointF hand = WindowServices::of(notices.window()).hand->place();
  Places places{.hand = QRectF(hand, QSizeF()).adjusted(-kHand, -kHand, kHand, kHand)};
  collectRead(page, notices, places);
  places.used << places.fields << places.hand;
  for (const QQuickItem* control : TabStops::in(page))
    if (!notices.isAncestorOf(control)) places.used << control->mapRectToScene(control->boundingRect());
  std::ranges::sort(places.used, {}, &QRectF::top);
  return places;
}

auto countCovered(const QList<QRectF>& places, const QRectF& notices) {
  return std::ranges::count_if(places, [&](const QRectF& place) { return place.intersects(notices); });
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

/// As near to the right edge as there is room. Where all is in use, it covers no text field, not what the
/// hand is at, and as few other things as it can.
QRectF roomFor(const Places& places, QSizeF window, QSizeF size) {
  const double edge = window.width() - kMargin;
  std::vector ends{edge};
  for (const QRectF& place : places.used)
    if (place.left() - kGap < edge && place.left() > size.width()) ends.push_back(place.left() - kGap);
  std::ranges::sort(ends, std::greater());
  const auto costOf = [&](const QRectF& room) {
    return std::tuple(countCovered(places.fields, room), room.intersects(places.hand),
                      countCovered(places.used, room));
  };
  QRectF best({edge - size.width(), kHighest}, size);
  auto least = costOf(best);
  for (const double end : ends) {
    const double left = end - size.width();
    const QRectF room = freeRoom(places.used, {left, kHighest, size.width(), window.height() - kHighest});
    if (room.height() >= size.height()) return {room.topLeft(), size};
    for (const QRectF& above : places.used) {
      const QRectF place({left, std::max(kHighest, above.bottom())}, size);
      if (place.bottom() > window.height()) continue;
      const auto cost = costOf(place);
      if (cost >= least) continue;
      least = cost;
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
  connect(host_, &QQuickItem::implicitHeightChanged, this, &ToastCorner::place);
  place();
}

void ToastCorner::place() {
  const bool wasPlaced = std::exchange(isPlaced_, host_ && OrvoToast::instance().rowCount() > 0);
  if (!isPlaced_) return;
  place_.setHeight(std::max(kNotice.height(), host_->implicitHeight()));
  const Places places = placesAround(*host_);
  if (wasPlaced && countCovered(places.fields, place_) == 0) return;
  place_ = roomFor(places, overlay_->size(), {kNotice.width(), place_.height()});
  host_->setProperty("aside", overlay_->width() - place_.right());
  host_->setProperty("firstPlace", place_.top());
}
