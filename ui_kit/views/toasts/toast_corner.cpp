#include "ui_kit/views/toasts/toast_corner.h"

#include <QQuickWindow>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/overlay_layer.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_services.h"

ToastCorner::ToastCorner(OverlayLayer* overlay) : QObject(overlay), overlay_(overlay) {
  connect(&OrvoToast::instance(), &QAbstractItemModel::rowsInserted, this, &ToastCorner::update);
  // A notice may be older than the window.
  connect(overlay->window(), &QWindow::activeChanged, this, &ToastCorner::update);
}

void ToastCorner::update() {
  if (host_ || OrvoToast::instance().rowCount() == 0) return;
  if (WindowServices::currentWindow() != overlay_->window()) return;
  QQmlEngine* engine = engineOf(overlay_->window());
  if (!engine) return;
  QQmlComponent view(engine, viewFile("Kit", "ToastHost"));
  host_ = createView(view, overlay_, {{"z", OverlayLayer::toastLevel}});
}
