#include "ui_kit/utils/window_chrome.h"

WindowChrome& WindowChrome::instance() {
  static WindowChrome chrome;
  return chrome;
}

WindowChrome* WindowChrome::create(QQmlEngine*, QJSEngine*) {
  QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
  return &instance();
}

void WindowChrome::setFullscreen(bool fullscreen) {
  if (std::exchange(fullscreen_, fullscreen) != fullscreen) Q_EMIT fullscreenChanged();
}
