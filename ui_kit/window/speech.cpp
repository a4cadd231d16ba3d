#include "ui_kit/window/speech.h"

#include <QTimer>
#include <algorithm>

#include "ui_kit/views/accessible/item_accessible.h"
#include "ui_kit/views/accessible/part_accessible.h"
#include "ui_kit/window/window_services.h"

Speech& Speech::instance() {
  static Speech instance;
  return instance;
}

Speech* Speech::create(QQmlEngine*, QJSEngine*) {
  QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
  return &instance();
}

namespace {

constexpr std::chrono::seconds kUntilRead{60};

/// Whole words only: "K" isn't said by "Keyboard".
bool says(const QString& name, const QString& text) {
  const auto isEdge = [&](qsizetype at) {
    return at < 0 || at >= name.size() || !name[at].isLetterOrNumber();
  };
  for (qsizetype at = name.indexOf(text); at >= 0; at = name.indexOf(text, at + 1))
    if (isEdge(at - 1) && isEdge(at + text.size())) return true;
  return false;
}

bool isSaidAround(const QQuickItem* item, const QString& text) {
  for (QQuickItem* around = item->parentItem(); around; around = around->parentItem()) {
    QAccessibleInterface* shown = QAccessible::queryAccessibleInterface(around);
    if (shown &&
        (says(shown->text(QAccessible::Name), text) || says(shown->text(QAccessible::Description), text)))
      return true;
  }
  return false;
}

/// The label of a control: that has it as its name.
bool isNameBeside(const QQuickItem* item, const QString& text) {
  const QObject* properties = ItemAccessible::propertiesOf(*item);
  if (!properties || properties->property("role").toInt() != QAccessible::StaticText) return false;
  const auto isNamedSo = [&](QQuickItem* beside) {
    QAccessibleInterface* shown =
        beside->isVisible() ? QAccessible::queryAccessibleInterface(beside) : nullptr;
    return shown && shown->role() != QAccessible::StaticText && shown->text(QAccessible::Name) == text;
  };
  // It may stand in a line with the control's value, and that among other texts.
  const QQuickItem* around = item->parentItem();
  for (int i = 0; i < 3 && around; i++, around = around->parentItem())
    if (std::ranges::any_of(around->childItems(), isNamedSo)) return true;
  return false;
}

/// A notification that nobody sees. Screen readers read it when they hear that it shows.
class SaidText : public PartAccessible {
 public:
  SaidText(QQuickWindow* window, QString text) : window_(window), text_(std::move(text)) {}

  bool isValid() const override { return window_; }
  QWindow* window() const override { return window_; }
  QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(window_); }
  QAccessible::Role role() const override { return QAccessible::Notification; }
  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Name ? text_ : QString();
  }
  QRect rect() const override { return {}; }

 private:
  QPointer<QQuickWindow> window_;
  QString text_;
};

}  // namespace

void Speech::say(const QString& text) {
  QQuickWindow* window = WindowServices::currentWindow();
  if (!instance().isActive() || !window || text.isEmpty()) return;
  auto* said = new SaidText(window, text);
  const QAccessible::Id id = QAccessible::registerAccessibleInterface(said);
  QAccessibleEvent event(said, QAccessible::ObjectShow);
  QAccessible::updateAccessibility(&event);
  Q_EMIT instance().said(text);
  // A screen reader asks for the text later.
  QTimer::singleShot(kUntilRead, window, [id] { QAccessible::deleteAccessibleInterface(id); });
}

bool Speech::ask(QQuickItem* item, const QString& text) {
  const auto answer = [item, text] {
    item->setProperty("isSaid", isSaidAround(item, text) || isNameBeside(item, text));
  };
  return item && !text.isEmpty() && QMetaObject::invokeMethod(item, answer, Qt::QueuedConnection);
}

void Speech::tellReturn(const QQuickItem& closed, bool hadFocus) {
  if (!isActive() || !closed.window() || !(hadFocus || (told_ && closed.isAncestorOf(told_)))) return;
  QQuickItem* focused = closed.window()->activeFocusItem();
  while (focused && !QAccessible::queryAccessibleInterface(focused)) focused = focused->parentItem();
  if (!focused || !hadFocus) tellFocus(focused ? focused : onPage_.data());
}

void Speech::tellFocus(QQuickItem* row) {
  if (!instance().isActive() || !row || !row->window()) return;
  instance().told_ = row;
  if (!WindowServices::of(row->window()).overlay->isAncestorOf(row)) instance().onPage_ = row;
  QAccessibleEvent event(row, QAccessible::Focus);
  QAccessible::updateAccessibility(&event);
  Q_EMIT instance().focusTold(row);
}
