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
    if (shown && says(shown->text(QAccessible::Name), text)) return true;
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
