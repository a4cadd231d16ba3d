/*
 * Lays an item over a window's content. Pointer events stop at the item, which sits above the
 * overlay, and keys at a handler registered early with the window's key router.
 */
#include "app/views/shell/window_cover.h"

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/window/window_services.h"

WindowCover::WindowCover(QQuickWindow* window) : QQuickItem(window->contentItem()) {
  const WindowServices& services = WindowServices::of(window);
  // True uses up every key. The registration is a member, so it goes with the cover.
  keys_ = services.keys->addEarly([](const QKeyEvent&, bool) { return true; });
  setZ(services.overlay->z() + 1);
  setAcceptedMouseButtons(Qt::AllButtons);
  setAcceptHoverEvents(true);
  const auto fill = [this] { setSize(parentItem()->size()); };
  connect(parentItem(), &QQuickItem::widthChanged, this, fill);
  connect(parentItem(), &QQuickItem::heightChanged, this, fill);
  fill();
}

void WindowCover::say(const QString& title, const QString& message) {
  QQmlComponent view(engineOf(window()), viewFile("ShellViews", "TambrelStudioLoadingScreen"));
  QQuickItem* screen = createView(view, this, {{"title", title}, {"message", message}});
  if (!screen) return;
  // Follows the cover, which follows its parent, so a resized window reaches the screen in two
  // steps.
  const auto fill = [this, screen] { screen->setSize(size()); };
  connect(this, &QQuickItem::widthChanged, screen, fill);
  connect(this, &QQuickItem::heightChanged, screen, fill);
  fill();
}
