#include "ui_kit/views/dialogs/ui_helpers.h"

#include <QQuickWindow>

#include "ui_kit/views/menus/action_popover.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/window/window_services.h"

namespace {

void openMenu(ActionPopover* menu, ActionGroups groups, std::function<void()> onClosed) {
  menu->setGroups(std::move(groups));
  QObject::connect(menu, &PickerPopover::closed, menu, [menu, onClosed = std::move(onClosed)] {
    menu->deleteLater();
    if (onClosed) onClosed();
  });
  menu->show();
  if (!menu->isShown()) menu->deleteLater();
}

}  // namespace

void UIHelpers::showActionMenu(ActionGroups groups, QQuickItem* anchor, std::function<void()> onClosed) {
  if (!anchor || !anchor->window()) return;
  auto* menu = new ActionPopover;
  menu->setAnchor(anchor);
  openMenu(menu, std::move(groups), std::move(onClosed));
}

void UIHelpers::showActionMenu(ActionGroups groups, QRectF target, std::function<void()> onClosed) {
  auto* menu = new ActionPopover;
  menu->setTargetRect(target);
  openMenu(menu, std::move(groups), std::move(onClosed));
}

void UIHelpers::close(QQuickItem* view, const QVariant& answer) {
  if (OverlaySurface* surface = OverlaySurface::around(view)) surface->close(answer);
}
