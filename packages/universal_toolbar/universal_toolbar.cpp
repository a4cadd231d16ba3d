/*
 * Holds the menus and turns keys into their commands. configure() stores the menus, collects their
 * bound accelerators and hooks into a new window. Ordinary accelerators then arrive through the
 * key router's late handler, those of the window itself through an event filter on its content
 * item. An early handler follows the Alt key to show the access keys.
 */
#include "packages/universal_toolbar/universal_toolbar.h"

#include <QQmlEngine>
#include <algorithm>

#include "ui_kit/views/overlay/overlay_manager.h"

UniversalToolbar& UniversalToolbar::instance() {
  static UniversalToolbar toolbar;
  return toolbar;
}

UniversalToolbar* UniversalToolbar::create(QQmlEngine*, QJSEngine*) {
  // The instance is a static object, which a QML engine must not delete.
  QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
  return &instance();
}

void UniversalToolbar::configure(ToolbarMenus menus, const void* owner, QQuickWindow* window) {
  menus_ = std::move(menus);
  owner_ = owner;
  bindings_ = toolbarAcceleratorBindings(menus_);
  // Without a window the earlier one stays in use, and the same window again gets no second set of
  // handlers.
  if (window && window != window_) listenTo(window);
  Q_EMIT changed();
}

void UniversalToolbar::clear() {
  if (window_) window_->contentItem()->removeEventFilter(this);
  accelerators_.reset();
  altKey_.reset();
  window_.clear();
  menus_.clear();
  owner_ = nullptr;
  bindings_.clear();
  Q_EMIT changed();
}

void UniversalToolbar::setFullscreen(bool fullscreen) {
  if (std::exchange(fullscreen_, fullscreen) != fullscreen) Q_EMIT changed();
}

void UniversalToolbar::listenTo(QQuickWindow* window) {
  if (window_) window_->contentItem()->removeEventFilter(this);
  window_ = window;
  window->contentItem()->installEventFilter(this);
  KeyRouter* keys = WindowServices::of(window).keys;
  accelerators_ = keys->addLate([this](const QKeyEvent& event, bool) { return useKey(event, false); });
  // The comma makes the result false, so the key goes on to the other handlers.
  altKey_ = keys->addEarly([this](const QKeyEvent& event, bool) { return (followAltKey(event), false); });
  // After Alt+Tab it is another window that sees the key go up.
  connect(window, &QWindow::activeChanged, this, [this] { showAccessKeys(false); });
}

bool UniversalToolbar::eventFilter(QObject*, QEvent* event) {
  return event->type() == QEvent::KeyPress && useKey(*static_cast<QKeyEvent*>(event), true);
}

bool UniversalToolbar::useKey(const QKeyEvent& event, bool ofWindow) {
  const auto binding = std::ranges::find_if(bindings_, [&](const ToolbarAction& action) {
    return action.isOfWindow == ofWindow && action.accelerator->accepts(event);
  });
  if (binding == bindings_.end()) return false;
  const auto run = binding->onSelected;                    // It may bring other menus.
  if (!ofWindow) OverlayManager::instance().dismissAll();  // As a click in the menu does.
  run();
  return true;
}

// Keys other than Alt tell its state by their modifiers, which corrects the display if a press or
// release of Alt was missed.
void UniversalToolbar::followAltKey(const QKeyEvent& event) {
  showAccessKeys(event.key() == Qt::Key_Alt ? event.type() == QEvent::KeyPress
                                            : event.modifiers().testFlag(Qt::AltModifier));
}

void UniversalToolbar::showAccessKeys(bool shown) {
  if (std::exchange(showsAccessKeys_, shown) != shown) Q_EMIT accessKeysChanged();
}
