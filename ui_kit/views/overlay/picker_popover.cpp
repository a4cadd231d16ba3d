#include "ui_kit/views/overlay/picker_popover.h"

#include <QKeyEvent>
#include <QQuickWindow>
#include <algorithm>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/popover_placement.h"
#include "ui_kit/window/window_services.h"

namespace {

std::vector<PickerPopover*> popovers;  // Those that are shown, oldest first.
std::vector<QQuickItem*> regions;

constexpr double heightShare = 0.7;

}  // namespace

/// The whole overlay while clicks outside are caught; otherwise only its content is touched.
class PopoverSurface : public OverlaySurface {
 public:
  PopoverSurface(QQuickWindow* window, PickerPopover* popover) : OverlaySurface(window), popover_(popover) {}

  bool contains(const QPointF& point) const override {
    if (!popover_->tapRegion_ && !popover_->standalone_) return QQuickItem::contains(point);
    return holds(point);
  }

 protected:
  void place() override {
    if (!content() || !popover_) return;
    const double margin = popover_->margin_;
    const double widest = std::min(popover_->maximumWidth_, std::max(0., width() - 2 * margin));
    const double least = std::min(popover_->minimumWidth_, widest);
    content()->setWidth(std::clamp(content()->implicitWidth(), least, widest));
    const double highest = std::min(heightShare * height(), std::max(0., height() - 2 * margin));
    content()->setHeight(std::min(content()->implicitHeight(), highest));
    const QRectF anchor = mapRectFromScene(popover_->anchorRect());
    content()->setPosition(placePopover(anchor, content()->size(), size(),
                                        AnchorAlignment(popover_->alignment_), popover_->offset_, margin));
  }
  void keyPressEvent(QKeyEvent* event) override {
    event->setAccepted(event->key() == Qt::Key_Escape);
    if (event->isAccepted()) close();
  }
  void clickedOutside() override { OverlayManager::instance().dismissAll(); }

 private:
  QPointer<PickerPopover> popover_;
};

PickerPopover::~PickerPopover() { dismiss(); }

QQuickItem* PickerPopover::anchor() const {
  return anchor_ ? anchor_.data() : qobject_cast<QQuickItem*>(parent());
}

QQuickWindow* PickerPopover::window() const {
  const QQuickItem* beside = anchor();
  return beside && beside->window() ? beside->window() : WindowServices::currentWindow();
}

QRectF PickerPopover::anchorRect() {
  if (targetRect_) return *targetRect_;
  // An anchor that has disappeared leaves the popover where it was.
  if (const QQuickItem* beside = anchor(); beside && beside->window())
    lastRect_ = beside->mapRectToScene({0, 0, beside->width(), beside->height()});
  return lastRect_;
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
  surface_ = new PopoverSurface(on, this);
  connect(surface_, &OverlaySurface::closed, this, &PickerPopover::surfaceClosed);
  if (!standalone_) {
    popovers.push_back(this);
    handle_ = OverlayManager::instance().push([this] { dismiss(); });
  }
  if (tapRegion_ || standalone_)
    connect(WindowServices::of(on).presses, &PressMonitor::pressed, surface_, [this](QPointF position) {
      const auto within = [position](QQuickItem* region) {
        return region->window() && region->isVisible() && region->contains(region->mapFromScene(position));
      };
      const auto holds = [position](const PickerPopover* popover) {
        return popover->surface_->holds(popover->surface_->mapFromScene(position));
      };
      if (!isShown() || holds(this)) return;  // A closed surface hears presses until it is deleted.
      if (!standalone_ && (std::ranges::any_of(popovers, holds) || std::ranges::any_of(regions, within)))
        return;
      dismiss();
    });
  if (standalone_)
    connect(WindowServices::of(on).presses, &PressMonitor::scrolled, surface_, [this](QPointF position) {
      if (isShown() && !surface_->holds(surface_->mapFromScene(position))) dismiss();
    });
  if (!tapRegion_)
    keys_ =
        WindowServices::of(on).keys->addEarly([this](const QKeyEvent& event, bool) { return useKey(event); });
  if (QQuickItem* content = makeContent(surface_))
    surface_->setContent(content);
  else
    return dismiss();
  Q_EMIT shownChanged();
}

bool PickerPopover::useKey(const QKeyEvent& event) {
  const QQuickItem* focused = surface_->window()->activeFocusItem();
  if (event.type() != QEvent::KeyPress || (focused && surface_->isAncestorOf(focused))) return false;
  if (event.key() == Qt::Key_Escape) {
    dismiss();
    return true;
  }
  if (event.key() != Qt::Key_Tab) return false;
  QQuickItem* first = surface_->nextItemInFocusChain();
  if (!first || !surface_->isAncestorOf(first)) return false;
  first->forceActiveFocus(Qt::TabFocusReason);
  return true;
}

void PickerPopover::dismiss() {
  if (surface_) surface_->close();
}

void PickerPopover::surfaceClosed() {
  if (const QQuickWindow* on = surface_->window())
    closedByPress_ = WindowServices::of(const_cast<QQuickWindow*>(on)).presses->pressNumber();
  surface_ = nullptr;
  std::erase(popovers, this);
  handle_.reset();
  keys_.reset();
  Q_EMIT shownChanged();
  Q_EMIT closed();
}

void PickerPopover::toggle() {
  if (isShown()) return dismiss();
  if (window() && WindowServices::of(window()).presses->pressNumber() != closedByPress_) show();
}

void PickerPopover::setTargetRect(QRectF rect) {
  targetRect_ = rect;
  if (surface_) surface_->polish();
  Q_EMIT changed();
}

void PickerPopover::resetTargetRect() {
  targetRect_.reset();
  Q_EMIT changed();
}

void PickerPopover::updateTargetPosition(QPointF topLeft) {
  if (surface_ && targetRect_) setTargetRect({topLeft, targetRect_->size()});
}

void PickerPopover::dismissAbove(int count) {
  while (shownCount() > count) popovers.back()->dismiss();
}

void PickerPopover::dismissAll() {
  for (const auto& popover : std::vector<QPointer<PickerPopover>>(popovers.begin(), popovers.end()))
    if (popover) popover->dismiss();
}

int PickerPopover::shownCount() { return int(popovers.size()); }

PopoverRegion::PopoverRegion(QQuickItem* parent) : QQuickItem(parent) { regions.push_back(this); }
PopoverRegion::~PopoverRegion() { std::erase(regions, this); }
