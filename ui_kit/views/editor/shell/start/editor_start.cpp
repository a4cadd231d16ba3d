#include "ui_kit/views/editor/shell/start/editor_start.h"

#include "core/waiting/best_effort.h"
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
  if (!opened_ && !isChoosing_ && !document_.isLoading()) {
    const QString wanted = std::exchange(composition_, QString());
    if (!wanted.isEmpty() && wanted != compositions_.activeId()) {
      launch(choose(wanted), "choosing the composition to begin with");
      return;
    }
    opened_ = true;
    Q_EMIT changed();
  }
  // The frame may be drawn in another thread.
  if (opened_ && !settled_ && window_)
    connect(window_, &QQuickWindow::frameSwapped, this, &EditorStart::settle,
            Qt::ConnectionType(Qt::QueuedConnection | Qt::UniqueConnection));
}

Task<> EditorStart::choose(QString composition) {
  const QPointer self(this);
  isChoosing_ = true;
  co_await bestEffort(finish(compositions_.select(composition)),
                      QStringLiteral("The composition to begin with couldn't be chosen"));
  if (!self) co_return;
  isChoosing_ = false;
  follow();
}

void EditorStart::settle() {
  if (settled_) return;
  settled_ = true;
  disconnect(window_, &QQuickWindow::frameSwapped, this, &EditorStart::settle);
  Q_EMIT changed();
}
