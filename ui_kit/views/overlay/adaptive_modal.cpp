/*
 * Opens a declared dialog in its owner's window, or in the current one if the owner has none, and
 * passes its end on.
 */
#include "ui_kit/views/overlay/adaptive_modal.h"

#include "ui_kit/window/window_services.h"

void AdaptiveModal::show() {
  const auto* owner = qobject_cast<QQuickItem*>(parent());
  QQuickWindow* window = owner && owner->window() ? owner->window() : WindowServices::currentWindow();
  if (isShown() || !window || !content_) return;
  host_ = ModalHost::open(window, *content_, {}, width_, dismissible_);
  if (!host_) return;
  connect(host_, &OverlaySurface::closed, this, [this](const QVariant& answer) {
    // Cleared before the signals, so that their handlers may call show() again.
    host_ = nullptr;
    Q_EMIT shownChanged();
    Q_EMIT closed(answer);
  });
  Q_EMIT shownChanged();
}

void AdaptiveModal::close(const QVariant& answer) {
  if (host_) host_->close(answer);
}
