/*
 * Finds a spot for the notices where they cover as little as possible of what is read or pressed.
 * The view is created in the current window once there is a notice, and is placed again when rows
 * or its height change. While notices show, a timer keeps looking at what lies under them and
 * moves them if another spot is better. Both ways gather the used places afresh, and a spot is
 * chosen by free room first, then by cost.
 */
#include "ui_kit/views/toasts/toast_corner.h"

#include <QQuickWindow>
#include <algorithm>
#include <ranges>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/press_monitor.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

namespace {

constexpr double kPageTop = 88;  // Below the buttons that every page has at its top.
constexpr double kMargin = 16, kGap = 8, kHand = 60;
constexpr std::chrono::milliseconds kUntilSeen{250};           ///< what comes up under a notice
constexpr double kWide = 320, kLoadingWide = 360, kHigh = 80;  ///< one with a title

struct Places {
  QList<QRectF> used;  ///< Something is pressed or read there. From the top down.
  QList<QRectF> fields;
  QRectF hand;
  double top = kPageTop;  ///< Nothing lies higher.
};

// An invisible item hides its whole subtree from the search, and the notices are left out so that
// they do not avoid themselves. Places are in scene coordinates.
void collectRead(const QQuickItem& item, const QQuickItem& notices, Places& places) {
  if (!item.isVisible() || &item == &notices) return;
  const QRectF place = item.mapRectToScene(item.boundingRect());
  const bool isText = item.inherits("QQuickText") && !item.property("text").toString().isEmpty();
  if (isText || item.property("keepsNoticesOff").toBool()) places.used << place;
  if (qobject_cast<const FieldScope*>(&item)) places.fields << place;
  for (const QQuickItem* child : item.childItems()) collectRead(*child, notices, places);
}

/// While a dialog is open nothing else can be pressed.
const QQuickItem* openDialog(const OverlayLayer& overlay) {
  for (const QQuickItem* item : overlay.childItems() | std::views::reverse)
    if (const auto* dialog = qobject_cast<const ModalHost*>(item); dialog && dialog->content())
      return dialog->content();
  return nullptr;
}

Places placesAround(const QQuickItem& notices) {
  const WindowServices& window = WindowServices::of(notices.window());
  const QQuickItem* const dialog = openDialog(*window.overlay);
  const QQuickItem& page = dialog ? *dialog : *notices.window()->contentItem();
  const QPointF hand = window.hand->place();
  Places places{.hand = QRectF(hand, QSizeF()).adjusted(-kHand, -kHand, kHand, kHand)};
  // With a dialog open only its content is searched, but its whole area counts as used, and
  // notices may go up to 16 instead of 88.
  if (dialog) {
    places.top = kMargin;
    places.used << dialog->mapRectToScene(dialog->boundingRect());
  }
  collectRead(page, notices, places);
  // Fields and the hand count as used too, so that free room excludes them; their own entries only
  // weigh more in the cost.
  places.used << places.fields << places.hand;
  for (const QQuickItem* control : TabStops::in(page))
    if (!notices.isAncestorOf(control)) places.used << control->mapRectToScene(control->boundingRect());
  // The search for free room sweeps once from top to bottom and relies on this order.
  std::ranges::sort(places.used, {}, &QRectF::top);
  return places;
}

QList<QRectF> coveredOf(const QList<QRectF>& places, const QRectF& notices) {
  QList<QRectF> covered;
  std::ranges::copy_if(places, std::back_inserter(covered),
                       [&](const QRectF& place) { return place.intersects(notices); });
  return covered;
}

/// What counts most comes first.
auto costOf(const Places& places, const QRectF& notices) {
  // Tuples compare from the left, so one covered text field outweighs being at the hand and any
  // number of other things.
  return std::tuple(coveredOf(places.fields, notices).size(), notices.intersects(places.hand),
                    coveredOf(places.used, notices).size());
}

/// The largest free part of a column.
QRectF freeRoom(const QList<QRectF>& used, const QRectF& column) {
  // Takes the gaps between used places. In a column from 88 to 600 with places at 100 to 140 and
  // 200 to 260, the gaps are 12, 60 and 340, so the room is 260 to 600.
  QRectF best(column.topLeft(), QSizeF(column.width(), 0));
  double top = column.top();
  const auto endAt = [&](double end) {
    if (end - top > best.height()) best = {column.left(), top, column.width(), end - top};
  };
  for (const QRectF& place : used) {
    if (!place.adjusted(-kGap, 0, kGap, 0).intersects(column)) continue;
    endAt(place.top());
    // A place may end above an earlier, taller one; the maximum keeps the sweep from going back
    // up.
    top = std::max(top, place.bottom());
  }
  endAt(column.bottom());
  return best;
}

/// As near to the right edge as there is room. Where all is in use, it covers no text field, not what the
/// hand is at, and as few other things as it can.
QRectF roomFor(const Places& places, QSizeF window, QSizeF size) {
  const double edge = window.width() - kMargin;
  // Candidate right edges: the window's margin, and just left of each used place. In a window 1000
  // wide the margin gives 984, and a place beginning at 700 gives 692.
  std::vector ends{edge};
  for (const QRectF& place : places.used)
    if (place.left() - kGap < edge && place.left() > size.width()) ends.push_back(place.left() - kGap);
  std::ranges::sort(ends, std::greater());
  QRectF best({edge - size.width(), places.top}, size);
  auto least = costOf(places, best);
  for (const double end : ends) {
    const double left = end - size.width();
    const QRectF room = freeRoom(places.used, {left, places.top, size.width(), window.height() - places.top});
    // Columns go from right to left, so the first one with enough room is the nearest to the edge.
    if (room.height() >= size.height()) return {room.topLeft(), size};
    // Without free room, tries the spots directly below each used place that still fit in the
    // window.
    for (const QRectF& above : places.used) {
      const QRectF place({left, std::max(places.top, above.bottom())}, size);
      if (place.bottom() > window.height()) continue;
      const auto cost = costOf(places, place);
      // Only a lower cost wins, so on a tie the earlier spot, further right or higher, stays.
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
  watch_.setInterval(kUntilSeen);
  connect(&watch_, &QTimer::timeout, this, &ToastCorner::makeWay);
}

void ToastCorner::update() {
  place();
  // One view serves all notices. If this window is not the current one, its next activation tries
  // again.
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
  // The watch runs only with a view and a notice, which is why its handler can use the view
  // unchecked.
  if (!isPlaced_) return watch_.stop();
  watch_.start();
  const bool isLoading = std::ranges::any_of(OrvoToast::instance().rows(), &ToastNotice::loading);
  // Width grows to the left from a fixed right edge, and height downwards from a fixed top.
  place_.setLeft(place_.right() - (isLoading ? kLoadingWide : kWide));
  place_.setHeight(std::max(kHigh, host_->implicitHeight()));
  const Places places = placesAround(*host_);
  // Notices already shown stay put unless they now cover a text field; other overlaps are left to
  // the watch.
  if (!wasPlaced || !coveredOf(places.fields, place_).isEmpty())
    moveTo(roomFor(places, overlay_->size(), place_.size()));
}

/// For a dialog that opens under them, and for a page that comes late.
void ToastCorner::makeWay() {
  const Places places = placesAround(*host_);
  // The view keeps its distance from the right edge, so after a resize the rectangle has to
  // follow.
  place_.moveRight(overlay_->width() - host_->property("aside").toDouble());
  if (place_.intersects(places.hand)) return;  // It may want to press one.
  const QList<QRectF> covered = coveredOf(places.used, place_);
  // Looks for another spot only when the covered places differ from last time, not on every tick.
  if (std::exchange(covered_, covered) == covered) return;
  const QRectF room = roomFor(places, overlay_->size(), place_.size());
  if (costOf(places, room) < costOf(places, place_)) moveTo(room);
}

void ToastCorner::moveTo(const QRectF& room) {
  place_ = room;
  // The view is positioned through these two properties: the distance from the right edge and the
  // top of the first notice.
  host_->setProperty("aside", overlay_->width() - place_.right());
  host_->setProperty("firstPlace", place_.top());
}
