#include "ui_kit/window/speech.h"

Speech& Speech::instance() {
  static Speech instance;
  return instance;
}

Speech* Speech::create(QQmlEngine*, QJSEngine*) {
  QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
  return &instance();
}

namespace {
bool isSaidAround(const QQuickItem* item, const QString& text) {
  for (QQuickItem* around = item->parentItem(); around; around = around->parentItem()) {
    QAccessibleInterface* shown = QAccessible::queryAccessibleInterface(around);
    if (shown && shown->text(QAccessible::Name).contains(text)) return true;
  }
  return false;
}

}  // namespace

bool Speech::ask(QQuickItem* item, const QString& text) {
  const auto answer = [item, text] { item->setProperty("isSaid", isSaidAround(item, text)); };
  return item && !text.isEmpty() && QMetaObject::invokeMethod(item, answer, Qt::QueuedConnection);
}

void Speech::tellFocus(QQuickItem* row) {
  if (!instance().isActive() || !row) return;
  QAccessibleEvent event(row, QAccessible::Focus);
  QAccessible::updateAccessibility(&event);
}
