/*
 * Shows content beside an anchor on a surface in the window's overlay layer, and closes it on a
 * press outside, a wheel turn, Escape or a call. show() creates the surface, registers the popover
 * and its listeners, and only then makes the content. Closing runs through the surface: dismiss()
 * asks it to close, and its closed signal leads to surfaceClosed(), which undoes the
 * registrations. Changes to the anchor or the settings ask for a polish, in which place() computes
 * size and position anew.
 */
#include "ui_kit/views/overlay/picker_popover.h"

#include <QKeyEvent>
#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/views/overlay/popover_positioner.h"
#include "ui_kit/window/window_services.h"

namespace {

// Standalone popovers aren't in it, so shownCount, dismissAbove and dismissAll pass them by.
std::vector<PickerPopover*> popovers;  // Those that are shown, oldest first.
// Items that count as inside for popovers that aren't standalone. Their destructor takes them out,
// so the pointers stay valid.
std::vector<QQuickItem*> regions;

// At least 1, because keepTarget divides by it.
double widthOf(const QQuickItem* anchor) { return std::max(1., anchor->width()); }

/// What comes up by itself while a dialog is open lies below it, as the view does to which it belongs.
void stackBesideAnchor(OverlaySurface& surface, const QQuickItem* anchor) {
  // The list is in stacking order. An anchor on no surface gives index -1, so the search starts at
  // 0 and the popover goes below the first dialog. For an anchor on a dialog it starts after that
  // one, and the popover stays above it.
  const QList<QQuickItem*> all = surface.parentItem()->childItems();
  for (QQuickItem* later : all.mid(all.indexOf(OverlaySurface::around(anchor)) + 1))
    if (qobject_cast<ModalHost*>(later)) return surface.stackBefore(later);
}

}  // namespace

/// The whole overlay while clicks outside are caught; otherwise only its content is touched.
class PopoverSurface : public OverlaySurface {
 public:
  PopoverSurface(QQuickWindow* window, PickerPopover* popover) : OverlaySurface(window), popover_(popover) {}

  // Decides which pointer events the surface gets. Without a barrier that is the content alone;
  // with one it is everything except the opener's content.
  bool contains(const QPointF& point) const override {
    if (!popover_ || !popover_->hasBarrier() || holds(point)) return holds(point);
    // What it was opened from, as a submenu from its menu, stays usable.
    const auto* opener = qobject_cast<PickerPopover*>(popover_->parent());
    const bool isOnOpener = opener && opener->isShown() && opener->surface_->holds(point);
    return QQuickItem::contains(point) && !isOnOpener;
  }

 protected:
  void place() override {
    if (!content() || !popover_) return;
    const PopoverPositioner beside{.anchor = mapRectFromScene(popover_->anchorRect()),
                                   .alignment = AnchorAlignment(popover_->alignment_),
                                   .offset = popover_->offset_,
                                   .minimumWidth = popover_->minimumWidth_,
                                   .maximumWidth = popover_->maximumWidth_,
                                   .heightFraction = popover_->heightFraction_,
                                   .margin = popover_->margin_};
    // The order matters: the height of wrapping content depends on its width, and the position on
    // both.
    content()->setWidth(beside.width(content()->implicitWidth(), size()));
    content()->setHeight(beside.height(content()->implicitHeight(), size()));
    content()->setPosition(beside.position(content()->size(), size()));
  }
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Escape) return close();
    event->setAccepted(!isTyping(window()) && useArrow(*event));
  }
  // Closes a menu together with its submenus, not just this surface.
  void clickedOutside() override { OverlayManager::instance().dismissAll(); }

 private:
  QPointer<PickerPopover> popover_;
};

// Also takes the pointer out of the popovers list before it dangles.
PickerPopover::~PickerPopover() { dismiss(); }

QQuickItem* PickerPopover::anchor() const {
  return anchor_ ? anchor_.data() : qobject_cast<QQuickItem*>(parent());
}

QQuickWindow* PickerPopover::window() const {
  const QQuickItem* beside = anchor();
  return beside && beside->window() ? beside->window() : WindowServices::currentWindow();
}

// The left edge is stored as a share of the anchor's width: 50 on an anchor of 200 is 0.25, and
// becomes 100 when the anchor grows to 400. Top and size don't scale.
QRectF PickerPopover::anchorRect() {
  // An anchor that has disappeared leaves the popover where it was.
  const QQuickItem* beside = anchor();
  if (!beside || !beside->window()) return lastRect_;
  QRectF place = beside->boundingRect();
  if (targetRect_) {
    place = targetOnAnchor_;
    place.moveLeft(place.left() * widthOf(beside));
  }
  return lastRect_ = beside->mapRectToScene(place);
}

// Turns the scene rectangle into one on the anchor. show() repeats this, so the rectangle counts
// from where the anchor is at that moment.
void PickerPopover::keepTarget() {
  if (!targetRect_) return;
  lastRect_ = *targetRect_;
  const QQuickItem* beside = anchor();
  if (!beside) return;
  targetOnAnchor_ = beside->mapRectFromScene(lastRect_);
  // As a part of the width: what is shown in a timeline, say, grows with it.
  targetOnAnchor_.moveLeft(targetOnAnchor_.left() / widthOf(beside));
}

// The place in the scene depends on every ancestor, so all are watched. The connections end with
// the surface.
void PickerPopover::follow() {
  for (const QQuickItem* item = anchor(); item; item = item->parentItem())
    for (const auto moved : {&QQuickItem::xChanged, &QQuickItem::yChanged, &QQuickItem::widthChanged,
                             &QQuickItem::heightChanged})
      connect(item, moved, surface_, &QQuickItem::polish);
}

void PickerPopover::setContent(const QUrl& view, QVariantMap properties) {
  if (QQuickWindow* on = window()) content_ = new QQmlComponent(engineOf(on), view, this);
  contentProperties_ = std::move(properties);
}

QQuickItem* PickerPopover::makeContent(QQuickItem* parent) {
  return content_ ? createView(*content_, parent, contentProperties_) : nullptr;
}

void PickerPopover::show() {
  QQuickWindow* on = window();
  if (isShown() || !on) return;
  keepTarget();
  adopt(new PopoverSurface(on, this));
  stackBesideAnchor(*surface_, anchor());
  connect(this, &PickerPopover::changed, surface_, &QQuickItem::polish);
  follow();
  if (!standalone_) {
    popovers.push_back(this);
    handle_ = OverlayManager::instance().push([this] { dismiss(); });
  }
  const WindowServices& services = WindowServices::of(on);
  // A closed surface hears the pointer until it is deleted.
  const auto whenOutside = [this](auto signal, PressMonitor* presses) {
    connect(presses, signal, surface_, [this, presses, surface = surface_](QPointF position) {
      // After a reopening the old surface may still hear a press; it must not close the new one.
      if (surface != surface_ || !isOutside(position)) return;
      closedByPress_ = presses->pressNumber();
      dismiss();
    });
  };
  // With a barrier the surface gets these presses itself.
  if (!hasBarrier()) whenOutside(&PressMonitor::pressed, services.presses);
  if (!tapRegion_) whenOutside(&PressMonitor::scrolled, services.presses);
  keys_ =
      services.keys->addEarly([this](const QKeyEvent& event, bool typing) { return useKey(event, typing); });
  QQuickItem* content = makeContent(surface_);
  // The surface is already registered here, so a failure has to go through dismiss() to be undone.
  if (!content) return dismiss();
  if (!isShown()) return;  // Its view had nothing to show, and closed it.
  surface_->setContent(content);
  // A menu opened by key starts on its first entry, unless the content has taken the focus
  // already.
  if (isMenu_ && services.keys->isLastInput() && !surface_->focusedFromHere())
    surface_->useArrow(QKeyEvent(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier));
  Q_EMIT shownChanged();
}

void PickerPopover::setEnabled(bool enabled) {
  enabled_ = enabled;
  if (surface_) surface_->setEnabled(enabled);
  Q_EMIT changed();
}

void PickerPopover::adopt(OverlaySurface* surface) {
  surface_ = surface;
  surface_->setEnabled(enabled_);
  connect(surface_, &OverlaySurface::closed, this, &PickerPopover::surfaceClosed);
}

// A press on another shown popover or a region isn't outside, so using a submenu keeps its menu
// open. A disabled popover holds nothing.
bool PickerPopover::isOutside(QPointF position) const {
  const auto holds = [position](const PickerPopover* popover) {
    return popover->enabled_ && popover->surface_->holds(popover->surface_->mapFromScene(position));
  };
  const auto covers = [position](const QQuickItem* region) {
    return region->window() && region->isVisible() && region->contains(region->mapFromScene(position));
  };
  if (holds(this)) return false;
  return standalone_ || (std::ranges::none_of(popovers, holds) && std::ranges::none_of(regions, covers));
}

// Runs before the focused item gets the key. Arrows enter the popover unless the view behind needs
// them; a tap region without the focus lets other keys pass. Escape is handled here while the
// focus is elsewhere; otherwise the focused surface closes itself, so a submenu goes before its
// menu.
bool PickerPopover::useKey(const QKeyEvent& event, bool typing) {
  OverlaySurface* focused = surface_->focusedFromHere();
  const QQuickItem* behind = surface_->window()->activeFocusItem();
  const bool hasOwnArrows = typing || (tapRegion_ && behind && behind->activeFocusOnTab());
  if (!focused && !hasOwnArrows && surface_->useArrow(event)) return true;
  if (tapRegion_ && !focused) return false;
  if (focused || event.type() != QEvent::KeyPress || event.key() != Qt::Key_Escape)
    return (focused ? focused : surface_)->useTab(event);
  dismiss();
  return true;
}

void PickerPopover::dismiss() {
  if (surface_) surface_->close();
}

// State is cleared before the signals, so a handler finds the popover closed and can show it
// again.
void PickerPopover::surfaceClosed() {
  surface_ = nullptr;
  std::erase(popovers, this);
  handle_.reset();
  keys_.reset();
  Q_EMIT shownChanged();
  Q_EMIT closed();
}

void PickerPopover::toggle() {
  if (isShown()) return dismiss();
  // If press 7 on the button closed the popover, the click of press 7 must not open it again.
  if (window() && WindowServices::of(window()).presses->pressNumber() != closedByPress_) show();
}

void PickerPopover::setTargetRect(QRectF rect) {
  targetRect_ = rect;
  keepTarget();
  Q_EMIT changed();
}

void PickerPopover::resetTargetRect() {
  targetRect_.reset();
  Q_EMIT changed();
}

void PickerPopover::updateTargetPosition(QPointF topLeft) {
  if (surface_ && targetRect_) setTargetRect({topLeft, targetRect_->size()});
}

// Newest first. The loop ends because dismissing takes the popover out of the list.
void PickerPopover::dismissAbove(int count) {
  while (shownCount() > count) popovers.back()->dismiss();
}

void PickerPopover::dismissAll() {
  // Works on a copy of guarded pointers, as closing one changes the list and may delete others.
  for (const auto& popover : std::vector<QPointer<PickerPopover>>(popovers.begin(), popovers.end()))
    if (popover) popover->dismiss();
}

int PickerPopover::shownCount() { return int(popovers.size()); }

PopoverRegion::PopoverRegion(QQuickItem* parent) : QQuickItem(parent) { regions.push_back(this); }
PopoverRegion::~PopoverRegion() { std::erase(regions, this); }
