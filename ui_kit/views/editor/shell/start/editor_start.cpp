#include "ui_kit/views/editor/shell/start/editor_start.h"

#include "core/waiting/best_effort.h"
#include "core/waiting/finish.h"

EditorStart::EditorStart(EditorDocument& document, EditorCompositions& compositions, QString composition)
    : document_(document), compositions_(compositions), composition_(std::move(composition)) {
  connect(&document, &EditorDocument::loadingChanged, this, &EditorStart::open);
  open();
}

void EditorStart::setWindow(QQuickWindow* window) {
  if (window_) window_->disconnect(this);
  window_ = window;
  // The frame may be drawn in another thread.
  if (window_ && !settled_)
    connect(window_, &QQuickWindow::frameSwapped, this, &EditorStart::drawn, Qt::QueuedConnection);
}

void EditorStart::drawn() {
  if (settled_ || !window_) return;  // It was still on its way.
  framed_ = true;
  opened_ ? advance() : open();
}

void EditorStart::advance() {
  if (!framed_ || isPreparing_ || !window_) return;
  framed_ = false;
  (written_ ? settled_ : written_) = true;
  if (settled_) window_->disconnect(this);
  Q_EMIT changed();
  for (const auto& key : std::exchange(keys_, {})) QCoreApplication::sendEvent(window_, key.get());
}

Task<> EditorStart::prepare(Task<> text) {
  const QPointer self(this);
  isPreparing_ = true;
  co_await bestEffort(std::move(text), QStringLiteral("A text couldn't be laid out ahead"));
  if (!self) co_return;
  isPreparing_ = false;
  advance();
}

bool EditorStart::keep(const QKeyEvent& key) {
  if (written_ || isChoosing_ || document_.isLoading()) return false;
  keys_.emplace_back(key.clone());
  return true;
}

void EditorStart::open() {
  if (opened_ || isChoosing_ || document_.isLoading()) return;
  const QString wanted = std::exchange(composition_, QString());
  if (!wanted.isEmpty() && wanted != compositions_.activeId()) {
    launch(choose(wanted), "choosing the composition to begin with");
    return;
  }
  if (!framed_) return;
  framed_ = false;
  opened_ = true;
  Q_EMIT changed();
}

Task<> EditorStart::choose(QString composition) {
  const QPointer self(this);
  isChoosing_ = true;
  co_await bestEffort(finish(compositions_.select(composition)),
                      QStringLiteral("The composition to begin with couldn't be chosen"));
  if (!self) co_return;
  isChoosing_ = false;
  open();
}
