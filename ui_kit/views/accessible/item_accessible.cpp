/*
 * Builds the tree of items that screen readers walk. Going down, the children are gathered afresh
 * on each query, and an item without an interface, or with `ignored` set, is replaced by what
 * stands inside it. Going up, the parent is the nearest ancestor with an interface, or else the
 * window. The `Accessible` properties behind the texts are an attached object, found by class name
 * among an item's child objects.
 */
#include "ui_kit/views/accessible/item_accessible.h"

#include <QQuickWindow>
#include <algorithm>

namespace {

void collect(const QQuickItem& item, std::vector<QAccessibleInterface*>& found) {
  for (QQuickItem* child : item.childItems()) {
    if (!child->isVisible()) continue;
    // An invisible child has been dropped by now with all that stands in it, so nothing hidden is
    // reached through it.
    QAccessibleInterface* shown = QAccessible::queryAccessibleInterface(child);
    // Qt keeps the interface of an item that is ignored by now.
    const QObject* properties = ItemAccessible::propertiesOf(*child);
    if (shown && !(properties && properties->property("ignored").toBool()))
      found.push_back(shown);
    else
      collect(*child, found);
  }
}

}  // namespace

QObject* ItemAccessible::propertiesOf(const QObject& item) {
  for (QObject* child : item.children())
    if (child->inherits("QQuickAccessibleAttached")) return child;
  return nullptr;
}

void ItemAccessible::tellUsable(QQuickItem& item) {
  if (!QAccessible::isActive() || !propertiesOf(item)) return;
  QAccessible::State changed;
  // The event's state marks which flags have changed and not their new values, so `disabled` is
  // set in both directions. Readers then ask state() for the value.
  changed.disabled = true;
  QAccessibleStateChangeEvent event(&item, changed);
  QAccessible::updateAccessibility(&event);
}

QVariant ItemAccessible::read(const char* name) const {
  const QObject* properties = propertiesOf(item());
  return properties ? properties->property(name) : QVariant();
}

QString ItemAccessible::text(QAccessible::Text kind) const {
  return kind == QAccessible::Name          ? read("name").toString()
         : kind == QAccessible::Description ? read("description").toString()
                                            : QString();
}

QAccessibleInterface* ItemAccessible::parent() const {
  for (QQuickItem* around = item().parentItem(); around; around = around->parentItem())
    if (QAccessibleInterface* shown = QAccessible::queryAccessibleInterface(around)) return shown;
  return QAccessible::queryAccessibleInterface(item().window());
}

std::vector<QAccessibleInterface*> ItemAccessible::children() const {
  std::vector<QAccessibleInterface*> found;
  collect(item(), found);
  return found;
}

QAccessibleInterface* ItemAccessible::child(int index) const {
  const auto all = children();
  return index >= 0 && index < int(all.size()) ? all[size_t(index)] : nullptr;
}

int ItemAccessible::indexOfChild(const QAccessibleInterface* child) const {
  const auto all = children();
  const auto found = std::ranges::find(all, child);
  return found == all.end() ? -1 : int(found - all.begin());
}

QRect ItemAccessible::onScreen(const QQuickItem& item, const QRectF& place) {
  if (!item.window()) return {};
  // Scene coordinates count from the window's corner, so the place of that corner on the screen is
  // added last.
  return item.mapRectToScene(place).toRect().translated(item.window()->mapToGlobal(QPoint()));
}
