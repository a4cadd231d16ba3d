/*
 * Listens for a page's key through a late registration with the key router, renewed whenever the
 * item enters another window and dropped when it leaves one.
 */
#include "ui_kit/window/page_key.h"

#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/window_services.h"

void PageKey::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change != ItemSceneChange) return;
  registration_.reset();
  if (!value.window) return;
  registration_ = WindowServices::of(value.window).keys->addLate([this](const QKeyEvent& event, bool typing) {
    return use(event, typing);
  });
}

bool PageKey::use(const QKeyEvent& event, bool typing) {
  const auto isPressed = [&](int key) { return isKey(event, key, Qt::KeyboardModifiers(modifiers_)); };
  // A page that waits for Return also hears Enter on the keypad.
  if (typing || !isVisible() || !isEnabled() || event.type() != QEvent::KeyPress ||
      !(isPressed(key_) || (key_ == Qt::Key_Return && isPressed(Qt::Key_Enter))))
    return false;
  // Repeats of a held key are consumed even where they ask for nothing, so they don't pass on to
  // others.
  if (repeats_ || !event.isAutoRepeat()) Q_EMIT pressed();
  return true;
}
