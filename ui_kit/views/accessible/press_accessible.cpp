/*
 * Presents a press area to screen readers as a control with one action. The factory that install()
 * registers hands Qt an interface, which reads role and flags from the `Accessible` properties at
 * each query but takes usability from the area itself. An action goes back the other way, as a
 * signal of those properties.
 */
#include "ui_kit/views/accessible/press_accessible.h"

#include "ui_kit/views/buttons/press_area.h"

namespace {

QAccessibleInterface* make(const QString& type, QObject* object) {
  // Qt asks with the class name of the object and then with those of its base classes, so classes
  // derived from PressArea are matched as well.
  auto* area = type == QLatin1String("PressArea") ? qobject_cast<PressArea*>(object) : nullptr;
  return area && ItemAccessible::propertiesOf(*area) ? new PressAccessible(area) : nullptr;
}

}  // namespace

void PressAccessible::install() {
  // The static makes repeated calls harmless: the factory is registered at the first one only.
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

PressAccessible::PressAccessible(PressArea* area) : ItemAccessible(area) {}

void* PressAccessible::interface_cast(QAccessible::InterfaceType type) {
  return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
}

QAccessible::Role PressAccessible::role() const { return QAccessible::Role(read("role").toInt()); }

QAccessible::State PressAccessible::state() const {
  QAccessible::State state;
  state.disabled = !static_cast<const PressArea&>(item()).isUsable();
  state.invisible = !item().isVisible();
  state.focusable = !state.disabled;
  state.focused = item().hasActiveFocus();
  state.checkable = read("checkable").toBool();
  state.checked = read("checked").toBool();
  state.selectable = read("selectable").toBool();
  state.selected = read("selected").toBool();
  return state;
}

QStringList PressAccessible::actionNames() const {
  return {role() == QAccessible::CheckBox ? toggleAction() : pressAction()};
}

void PressAccessible::doAction(const QString& name) {
  // A check box offers toggling alone and other roles pressing alone, so a name that doesn't fit
  // the role does nothing.
  if (actionNames().contains(name))
    QMetaObject::invokeMethod(ItemAccessible::propertiesOf(*object()),
                              name == toggleAction() ? "toggleAction" : "pressAction");
}
