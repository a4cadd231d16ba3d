#include "ui_kit/window/tab_stops.h"

#include <QKeyEvent>
#include <algorithm>

#include "ui_kit/views/accessible/item_accessible.h"
#include "ui_kit/views/buttons/press_area.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/scrolling/reveal.h"
#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/window_services.h"

namespace {

bool isStop(const QQuickItem* item) {
  const auto* button = qobject_cast<const PressArea*>(item);
  return item->activeFocusOnTab() || qobject_cast<const ComposingItem*>(item) ||
         (button && button->isUsable() && ItemAccessible::propertiesOf(*item));
}

/// Its own keys lead through what is in it.
bool isWhole(const QQuickItem* stop) {
  return qobject_cast<const ComposingItem*>(stop) || stop->inherits("QQuickItemView");
}

/// What can't be used, and what other keys lead to.
bool isPassed(const QQuickItem* item) {
  return !item->isVisible() || !item->isEnabled() || item->property("isPassedByTab").toBool();
}

void collect(QQuickItem* item, QList<QQuickItem*>& stops) {
  if (isPassed(item)) return;
  if (isStop(item)) {
    stops << item;
    if (isWhole(item)) return;
  }
  for (QQuickItem* child : item->childItems()) collect(child, stops);
}

}  // namespace

QList<QQuickItem*> TabStops::in(const QQuickItem& view) {
  QList<QQuickItem*> stops;
  for (QQuickItem* child : view.childItems()) collect(child, stops);
  return stops;
}

qsizetype TabStops::focused(const QList<QQuickItem*>& stops) {
  QQuickItem* item = stops.isEmpty() ? nullptr : stops.first()->window()->activeFocusItem();
  for (; item; item = item->parentItem())
    if (const qsizetype at = stops.indexOf(item); at >= 0) return at;
  return -1;
}

void TabStops::giveFocus(QQuickItem* stop, Qt::FocusReason reason) {
  stop->forceActiveFocus(reason);
  reveal(stop, stop->boundingRect());
  // Others show it in their own way.
  const auto isFrame = [](const QQuickItem* part) {
    return part->objectName() == QLatin1String("focusFrame");
  };
  if (qobject_cast<PressArea*>(stop) && !stop->activeFocusOnTab() &&
      std::ranges::none_of(stop->childItems(), isFrame))
    createPart(stop, QStringLiteral("FocusFrame"),
               {{QStringLiteral("objectName"), QStringLiteral("focusFrame")}});
}

bool TabStops::useTab(const QQuickItem& view, const QKeyEvent& event) {
  const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
  if (event.type() != QEvent::KeyPress || !isTab || event.modifiers() & ~Qt::ShiftModifier) return false;
  const QList<QQuickItem*> stops = in(view);
  if (stops.isEmpty()) return false;
  const qsizetype at = focused(stops);
  const bool back = event.key() == Qt::Key_Backtab || event.modifiers() & Qt::ShiftModifier;
  const qsizetype next = back ? (at > 0 ? at : stops.size()) - 1 : (at + 1) % stops.size();
  giveFocus(stops[next], back ? Qt::BacktabFocusReason : Qt::TabFocusReason);
  return true;
}

void TabRound::itemChange(ItemChange change, const ItemChangeData& value) {
  if (change == ItemSceneChange)
    keys_ = value.window
                ? WindowServices::of(value.window).keys->addEarly([this](const QKeyEvent& key, bool) {
                    return hasActiveFocus() && useKey(key);
                  })
                : nullptr;
  QQuickItem::itemChange(change, value);
}

bool TabRound::useKey(const QKeyEvent& key) {
  auto* button = qobject_cast<PressArea*>(window()->activeFocusItem());
  const bool isClick =
      isKey(key, Qt::Key_Space, {}) || isKey(key, Qt::Key_Return, {}) || isKey(key, Qt::Key_Enter, {});
  if (!button || !isClick) return TabStops::useTab(*this, key);
  if (key.type() == QEvent::KeyPress && !key.isAutoRepeat()) button->click();
  return true;
}

TabWalk::TabWalk(QQuickWindow* window) : QObject(window), window_(window) {
  const WindowServices& services = WindowServices::of(window);
  tab_ = services.keys->addEarly([this](const QKeyEvent& key, bool) { return step(key); });
  escape_ = services.keys->addLate([this](const QKeyEvent& key, bool) {
    return key.type() == QEvent::KeyPress && isKey(key, Qt::Key_Escape, {}) && leave();
  });
  connect(services.presses, &PressMonitor::pressed, this, [this](QPointF position) {
    if (!isTyping(window_) && stop_ && !stop_->contains(stop_->mapFromScene(position))) leave();
  });
}

bool TabWalk::step(const QKeyEvent& key) {
  QQuickItem* before = window_->activeFocusItem();
  if (!TabStops::useTab(*window_->contentItem(), key)) return false;
  if (!stop_ || before != stop_) from_ = before;
  stop_ = window_->activeFocusItem();
  return true;
}

bool TabWalk::leave() {
  if (!stop_ || !stop_->hasActiveFocus()) return false;
  std::exchange(stop_, nullptr)->setFocus(false);
  if (from_ && from_->isVisible()) from_->forceActiveFocus();
  return true;
}
