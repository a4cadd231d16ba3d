/*
 * Puts a loading screen over the window in use: saying() creates the cover, fills it through say()
 * and returns the handle that keeps it up.
 */
#include "app/views/shell/window/loading_cover.h"

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/window/window_services.h"

std::shared_ptr<void> LoadingCover::saying(const QString& title, const QString& message) {
  QQuickWindow* window = WindowServices::currentWindow();
  // Without a window in use the caller gets a null handle.
  if (!window) return nullptr;
  auto* const cover = new LoadingCover(window);
  cover->say(title, message);
  return keep(cover);
}

void LoadingCover::say(const QString& title, const QString& message) {
  QQmlComponent view(engineOf(window()), viewFile("ShellViews", "TambrelStudioLoadingScreen"));
  if (QQuickItem* screen = createView(view, this, {{"title", title}, {"message", message}}))
    fillParent(screen);
}
