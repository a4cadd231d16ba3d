/*
 * Gives popups and dialogs over a window their common behaviour: a surface fills the overlay,
 * holds one content and tells presses on it from presses beside it. Surfaces are siblings in the
 * overlay, and their order there tells which opened later. Each remembers what had the focus
 * before it and gives the focus back in close(). The flag closed_ makes `closed` come once, from
 * close() or else from the destructor.
 */
#include "ui_kit/views/overlay/overlay_surface.h"

#include <QKeyEvent>
#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/speech.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

namespace {

/// Rows and columns place their items with the next frame; a click may come before it.
void layOut(QQuickItem* item) {
  // Children come first, so that a row or column is laid out with the final sizes of what it
  // holds.
  for (QQuickItem* child : item->childItems()) layOut(child);
  item->ensurePolished();
}

bool standInOneLine(const QQuickItem& one, const QQuickItem& other) {
  // The middle of one item must lie within the height of the other: mapped to y 15 in a neighbour
  // 40 high it is in line, at 45 it is not.
  const double middle = one.mapToItem(&other, {0, one.height() / 2}).y();
  return middle > 0 && middle < other.height();
}

}  // namespace

OverlaySurface::OverlaySurface(QQuickWindow* window)
    : QQuickItem(WindowServices::of(window).overlay),
      focusedBefore_(window->activeFocusItem()),
      openingPress_(WindowServices::of(window).presses->pressNumber()) {
  setFlag(ItemIsFocusScope);
  setAcceptedMouseButtons(Qt::AllButtons);
  setAcceptHoverEvents(true);
  setFiltersChildMouseEvents(true);
  const auto fill = [this] {
    setSize(parentItem()->size());
    polish();
  };
  connect(parentItem(), &QQuickItem::widthChanged, this, fill);
  connect(parentItem(), &QQuickItem::heightChanged, this, fill);
  setSize(parentItem()->size());
}

OverlaySurface::~OverlaySurface() {
  if (!std::exchange(closed_, true)) Q_EMIT closed({});
}

OverlaySurface* OverlaySurface::around(const QQuickItem* item) {
  for (auto* at = const_cast<QQuickItem*>(item); at; at = at->parentItem())
    if (auto* surface = qobject_cast<OverlaySurface*>(at)) return surface;
  return nullptr;
}

void OverlaySurface::setContent(QQuickItem* content) {
  content_ = content;
  connect(content, &QQuickItem::implicitWidthChanged, this, &QQuickItem::polish);
  connect(content, &QQuickItem::implicitHeightChanged, this, &QQuickItem::polish);
  // The first placing gives the content its size, in which its rows and columns then settle. That
  // may change its implicit size, so it is placed again.
  place();
  layOut(content);
  place();
  setCursor(Qt::ArrowCursor);  // It changes at once only when it is set on what lies there already.
}

bool OverlaySurface::holds(const QPointF& point) const {
  return content_ && content_->contains(mapToItem(content_, point));
}

bool OverlaySurface::takesPress(const QEvent& press) const {
  // Refuses the second half of a double-click whose first half opened this surface. If press 7
  // opened it, a double-click event that is press 8 is not taken, while one at press 10 is.
  return press.type() != QEvent::MouseButtonDblClick ||
         WindowServices::of(window()).presses->pressNumber() != openingPress_ + 1;
}

void OverlaySurface::mousePressEvent(QMouseEvent* event) {
  pressedOutside_ = takesPress(*event) && !holds(event->position());
}

void OverlaySurface::mouseReleaseEvent(QMouseEvent* event) {
  // Press and release must both lie outside, so that dragging out of the content, for instance
  // while selecting text, doesn't count.
  if (pressedOutside_ && !holds(event->position())) clickedOutside();
}

bool OverlaySurface::childMouseEventFilter(QQuickItem*, QEvent* event) {
  const bool isPress =
      event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
  if (!isPress || takesPress(*event)) return false;
  // Whatever holds the mouse loses it, so that the release that follows doesn't complete a click
  // there.
  if (QQuickItem* pressed = window()->mouseGrabberItem()) pressed->ungrabMouse();
  return true;
}

QList<OverlaySurface*> OverlaySurface::openedLater() const {
  QList<OverlaySurface*> later;
  const QList<QQuickItem*> all = parentItem() ? parentItem()->childItems() : QList<QQuickItem*>();
  // A closed surface remains a sibling until it is deleted, so it has to be left out here.
  for (QQuickItem* item : all.mid(all.indexOf(this) + 1))
    if (auto* surface = qobject_cast<OverlaySurface*>(item); surface && !surface->closed_) later << surface;
  return later;
}

OverlaySurface* OverlaySurface::focusedFromHere() {
  OverlaySurface* focused = around(window()->activeFocusItem());
  return focused == this || openedLater().contains(focused) ? focused : nullptr;
}

bool OverlaySurface::useTab(const QKeyEvent& event) { return TabStops::useTab(*this, event); }

bool OverlaySurface::useArrow(const QKeyEvent& event) {
  const bool isUpright = event.key() == Qt::Key_Up || event.key() == Qt::Key_Down;
  const bool isSideways = event.key() == Qt::Key_Left || event.key() == Qt::Key_Right;
  if (event.type() != QEvent::KeyPress || !(isUpright || isSideways) || !isKey(event, event.key(), {}))
    return false;
  const QList<QQuickItem*> stops = TabStops::in(*this);
  const qsizetype at = TabStops::focused(stops);
  if (stops.isEmpty() || (at < 0 && isSideways)) return false;
  const bool back = event.key() == Qt::Key_Up || event.key() == Qt::Key_Left;
  // With no stop focused, Down starts at the first and Up at the last.
  const qsizetype next = at < 0 ? (back ? stops.size() - 1 : 0) : at + (back ? -1 : 1);
  // At either end the key is used up without going round: from the last of three stops, Down asks
  // for index 3 and the focus stays.
  if (next < 0 || next >= stops.size()) return true;
  // Left and Right move only to a stop in the same line, but are used up even when they don't
  // move.
  if (!isSideways || standInOneLine(*stops[at], *stops[next]))
    TabStops::giveFocus(stops[next], back ? Qt::BacktabFocusReason : Qt::TabFocusReason);
  return true;
}

void OverlaySurface::close(const QVariant& answer) {
  // Set before anything else happens, so that a handler that calls close() again changes nothing.
  if (std::exchange(closed_, true)) return;
  giveFocusBack();
  setVisible(false);
  Q_EMIT closed(answer);
  // The call may come from the content itself, which must live until it has returned.
  deleteLater();
}

void OverlaySurface::giveFocusBack() {
  // A later surface that would return the focus into this one takes over its place to return to.
  // If a button opened A, and A opened B, and A closes first, B gives the focus back to the
  // button.
  for (OverlaySurface* later : openedLater())
    if (around(later->focusedBefore_) == this) later->focusedBefore_ = focusedBefore_;
  const bool hadFocus = hasFocus();
  setFocus(false);
  // Without the focus this surface has none to give back, and would take it from whoever has it
  // now.
  if (hadFocus && focusedBefore_ && focusedBefore_->isVisible())
    focusedBefore_->forceActiveFocus(Qt::PopupFocusReason);
  Speech::instance().tellReturn(*this, hadFocus);
}
