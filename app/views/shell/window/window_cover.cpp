/*
 * Lays an item over a window's content and keeps input from what lies below. Pointer events stop
 * at the item, which sits above the overlay, while an event filter on the window catches keys and
 * drops. The constructor remembers the focus before taking it, and the destructor gives it back.
 */
#include "app/views/shell/window/window_cover.h"

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/window/window_services.h"

namespace {

// The item needs its parent already. It is the context of both connections, so they end with it.
void fillParent(QQuickItem* item) {
  const auto fill = [item] { item->setSize(item->parentItem()->size()); };
  QObject::connect(item->parentItem(), &QQuickItem::widthChanged, item, fill);
  QObject::connect(item->parentItem(), &QQuickItem::heightChanged, item, fill);
  fill();
}

}  // namespace

WindowCover::WindowCover(QQuickWindow* window)
    : QQuickItem(window->contentItem()), focusedBefore_(window->activeFocusItem()) {
  setZ(WindowServices::of(window).overlay->z() + 1);
  setAcceptedMouseButtons(Qt::AllButtons);
  setAcceptHoverEvents(true);
  fillParent(this);
  window->installEventFilter(this);  // The newest filter comes first, also before the key router.
  forceActiveFocus();
}

std::shared_ptr<void> WindowCover::saying(const QString& title, const QString& message) {
  QQuickWindow* window = WindowServices::currentWindow();
  if (!window) return nullptr;
  // The window may delete the cover first. The pointer is null then, and deleting null does
  // nothing.
  const QPointer<WindowCover> cover = new WindowCover(window);
  cover->say(title, message);
  // The result holds null even when there is a cover, yet its deleter still runs with the last
  // owner.
  return {nullptr, [cover](void*) { delete cover.data(); }};
}

WindowCover::~WindowCover() {
  if (hasFocus() && focusedBefore_ && focusedBefore_->isVisible()) focusedBefore_->forceActiveFocus();
}

bool WindowCover::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
      return true;
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
      event->ignore();
      return true;
    default:
      return false;
  }
}

void WindowCover::say(const QString& title, const QString& message) {
  QQmlComponent view(engineOf(window()), viewFile("ShellViews", "TambrelStudioLoadingScreen"));
  if (QQuickItem* screen = createView(view, this, {{"title", title}, {"message", message}}))
    fillParent(screen);
}
