/*
 * Tells screen readers how far a progress bar is. A factory that Qt asks makes the accessible
 * object of an area; it keeps no value of its own, but reads the area's percent() at each
 * question. setValue() signals every real change, yet sends an accessibility event only for a new
 * whole percentage.
 */
#include "ui_kit/views/progress_spinner/progress_area.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/accessible/item_accessible.h"

namespace {

/// Qt tells the value of no progress bar.
class ProgressAccessible : public ItemAccessible, public QAccessibleValueInterface {
 public:
  explicit ProgressAccessible(ProgressArea* area) : ItemAccessible(area) {}

  QAccessible::Role role() const override { return QAccessible::ProgressBar; }
  QAccessible::State state() const override {
    QAccessible::State state;
    state.readOnly = true;
    state.busy = !percent();
    state.invisible = !item().isVisible();
    return state;
  }
  void* interface_cast(QAccessible::InterfaceType type) override {
    // While the value is unknown there is no value interface at all, so nobody mistakes the 0 of
    // currentValue() for progress.
    return type == QAccessible::ValueInterface && percent() ? static_cast<QAccessibleValueInterface*>(this)
                                                            : nullptr;
  }
  /// As it is written beside the bar.
  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Value && percent() ? QString::number(*percent()) + u'%'
                                                   : ItemAccessible::text(kind);
  }
  QVariant currentValue() const override { return percent().value_or(0); }
  void setCurrentValue(const QVariant&) override {}
  QVariant minimumValue() const override { return 0; }
  QVariant maximumValue() const override { return 100; }
  QVariant minimumStepSize() const override { return 1; }

 private:
  std::optional<int> percent() const { return static_cast<ProgressArea*>(object())->percent(); }
};

QAccessibleInterface* make(const QString& type, QObject* object) {
  // Qt asks with the object's class name and then with those of its base classes, so derived bars
  // get here too.
  auto* area = type == QLatin1String("ProgressArea") ? qobject_cast<ProgressArea*>(object) : nullptr;
  return area ? new ProgressAccessible(area) : nullptr;
}

}  // namespace

ProgressArea::ProgressArea(QQuickItem* parent) : QQuickItem(parent) {
  static const bool isInstalled = (QAccessible::installFactory(make), true);
  Q_UNUSED(isInstalled);
}

void ProgressArea::setValue(double value) {
  // Not a number never equals itself: without the second test, setting it again would signal each
  // time.
  if (value == value_ || (std::isnan(value) && std::isnan(value_))) return;
  const auto before = percent();
  value_ = value;
  Q_EMIT progressed();
  // After 0.451, a value of 0.454 is still 45 percent and stays silent. So does a change to
  // unknown.
  if (!QAccessible::isActive() || !percent() || percent() == before) return;
  QAccessibleValueChangeEvent event(this, *percent());
  QAccessible::updateAccessibility(&event);
}

std::optional<int> ProgressArea::percent() const {
  return std::isnan(value_) ? std::nullopt
                            : std::optional(int(std::lround(100 * std::clamp(value_, 0., 1.))));
}
