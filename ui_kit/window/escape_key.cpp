/*
 * Takes Escape ahead of other listeners while enabled, by holding an early registration with the
 * key router of the view's window; without a window it stays disabled.
 */
#include "ui_kit/window/escape_key.h"

#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/window_services.h"

void EscapeKey::setEnabled(bool enabled) {
  if (enabled == isEnabled()) return;
  registration_.reset();
  if (enabled && view_ && view_->window())
    registration_ = WindowServices::of(view_->window()).keys->addEarly([this](const QKeyEvent& event, bool) {
      if (!isKey(event, Qt::Key_Escape, {})) return false;
      // The release is consumed as well, but tells nothing.
      if (event.type() == QEvent::KeyPress) Q_EMIT pressed();
      return true;
    });
  Q_EMIT enabledChanged();
}
