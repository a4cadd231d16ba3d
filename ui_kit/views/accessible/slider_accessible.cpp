/*
 * Presents sliders and knobs to screen readers as a value with a range and two actions. The items
 * are reached by property and method names alone, so these have to match what the items declare.
 * Setting a value and both actions end in stepBy(), which lets the item move itself by whole
 * steps.
 */
#include "ui_kit/views/accessible/slider_accessible.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "ui_kit/views/accessible/item_accessible.h"

namespace {

class Slider : public ItemAccessible, public QAccessibleValueInterface, public QAccessibleActionInterface {
 public:
  using ItemAccessible::ItemAccessible;

  QAccessible::Role role() const override { return QAccessible::Slider; }
  QAccessible::State state() const override {
    QAccessible::State state;
    state.disabled = !item().isEnabled();
    state.invisible = !item().isVisible();
    state.focusable = true;
    state.focused = item().hasActiveFocus();
    return state;
  }
  void* interface_cast(QAccessible::InterfaceType type) override {
    // Each base has an address of its own within the object, and the caller turns the bare pointer
    // back into the type it asked for. The cast to that base must therefore come first.
    return type == QAccessible::ValueInterface    ? static_cast<QAccessibleValueInterface*>(this)
           : type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this)
                                                  : static_cast<void*>(nullptr);
  }

  QVariant currentValue() const override {
    // An item without a `currentValue` property returns an invalid QVariant, which leads to the
    // plain `value`.
    const QVariant onItsScale = item().property("currentValue");
    return onItsScale.isValid() ? onItsScale : item().property("value");
  }
  QVariant minimumValue() const override { return item().property("minimumValue"); }
  QVariant maximumValue() const override { return item().property("maximumValue"); }
  QVariant minimumStepSize() const override { return item().property("stepSize"); }
  void setCurrentValue(const QVariant& value) override {
    const double wanted = std::clamp(value.toDouble(), minimumValue().toDouble(), maximumValue().toDouble());
    // The way to the wanted value is rounded to whole steps: from 0.5 to 0.74 in steps of 0.1 is
    // 2.4, so 2 steps are taken.
    stepBy(int(std::lround((wanted - currentValue().toDouble()) / minimumStepSize().toDouble())));
  }

  /// Readers say the value as a number with the decimals of a step. Beside it stands what that leaves out.
  QString text(QAccessible::Text kind) const override {
    const QString told = ItemAccessible::text(kind);
    if (kind != QAccessible::Description) return told;
    static const QRegularExpression number(QStringLiteral("^([+-]?[\\d.]+) ?"));
    // A step of 0.5 gives 0.3, rounded up to one decimal; a step of 5 gives a negative number,
    // held at none.
    const int decimals = int(std::ceil(std::max(0., -std::log10(minimumStepSize().toDouble()))));
    const auto written = number.match(told);
    const double read = QString::number(currentValue().toDouble(), 'f', decimals).toDouble();
    // With a value of 50 and a step of 1, "50 %" becomes "%". When the leading number isn't the
    // value, it says something else and the description stays whole.
    return written.hasMatch() && written.captured(1).toDouble() == read ? told.mid(written.capturedLength())
                                                                        : told;
  }

  QStringList actionNames() const override { return {increaseAction(), decreaseAction()}; }
  void doAction(const QString& name) override {
    if (actionNames().contains(name)) stepBy(name == increaseAction() ? 1 : -1);
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

 private:
  void stepBy(int steps) {
    // Both actions and setCurrentValue() pass here, so a disabled slider ignores them alike.
    if (item().isEnabled()) QMetaObject::invokeMethod(&item(), "stepBy", Q_ARG(int, steps));
  }
};

QAccessibleInterface* make(const QString& type, QObject* object) {
  static const QStringList sliders{QStringLiteral("ControlSliderArea"), QStringLiteral("VolumeSliderArea"),
                                   QStringLiteral("ControlKnobArea")};
  // Null leaves other types to the remaining factories. The cast is unchecked, so each listed name
  // must belong to an item.
  return sliders.contains(type) ? new Slider(static_cast<QQuickItem*>(object)) : nullptr;
}

}  // namespace

void SliderAccessible::install(QQuickItem& slider) {
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
  // The slider is also the context of the connection, which ends with it, so the captured
  // reference can't outlive it.
  QObject::connect(&slider, &QQuickItem::enabledChanged, &slider,
                   [&slider] { ItemAccessible::tellUsable(slider); });
}
