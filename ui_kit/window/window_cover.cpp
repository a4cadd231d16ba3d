#include "ui_kit/window/window_cover.h"

#include <QQuickWindow>

#include "ui_kit/window/window_services.h"

void fillParent(QQuickItem* item) {
  const auto fill = [item] { item->setSize(item->parentItem()->size()); };
  QObject::connect(item->parentItem(), &QQuickItem::widthChanged, item, fill);
  QObject::connect(item->parentItem(), &QQuickItem::heightChanged, item, fill);
  fill();
}

WindowCover::WindowCover(QQuickWindow* window)
    : QQuickItem(window->contentItem()), focusedBefore_(window->activeFocusItem()) {
  setZ(WindowServices::of(window).overlay->z() + 1);
  setAcceptedMouseButtons(Qt::AllButtons);
  setAcceptHoverEvents(true);
  fillParent(this);
  window->installEventFilter(this);  // The newest filter comes first, also before the key router.
  forceActiveFocus();
}

WindowCover::~WindowCover() {
  if (hasFocus() && focusedBefore_ && focusedBefore_->isVisible()) focusedBefore_->forceActiveFocus();
}

std::shared_ptr<void> WindowCover::keep(WindowCover* cover) {
  return {nullptr, [cover = QPointer(cover)](void*) { delete cover.data(); }};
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
