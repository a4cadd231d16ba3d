#include "ui_kit/views/editor/shell/start/editor_start.h"

#include "core/waiting/finish.h"

EditorStart::EditorStart(EditorDocument& document, EditorCompositions& compositions, QString composition)
    : document_(document), compositions_(compositions), composition_(std::move(composition)) {
  connect(&document, &EditorDocument::loadingChanged, this, &EditorStart::follow);
  follow();
}

void EditorStart::setWindow(QQuickWindow* window) {
  if (window_) window_->disconnect(this);
  window_ = window;
  follow();
}

void EditorStart::follow() {
  if (isReady()) {
    const QString wanted = std::exchange(composition_, QString());
    if (!wanted.isEmpty() && wanted != compositions_.activeId())
      launch(finish(compositions_.select(wanted)), "choosing the composition to begin with");
    // The frame may be drawn in another thread.
    if (!settled_ && window_)
      connect(window_, &QQuickWindow::frameSwapped, this, &EditorStart::settle,
              Qt::ConnectionType(Qt::QueuedConnection | Qt::UniqueConnection));
  }
  Q_EMIT changed();
}

void EditorStart::settle() {
  if (settled_) return;
  settled_ = true;
  disconnect(window_, &QQuickWindow::frameSwapped, this, &EditorStart::settle);
  Q_EMIT changed();
}
