/*
 * Keeps the existence of one child item in step with `active` and `view`. A property change and
 * completion both lead to update(), which compares the wanted state with item_ and leaves if they
 * agree. Implicit size goes up from the child, actual size goes down to it.
 */
#include "ui_kit/views/lazy.h"

#include <QQmlContext>
#include <QQmlEngine>
#include <QQmlInfo>

Lazy::Lazy(QQuickItem* parent) : QQuickItem(parent) {
  connect(this, &Lazy::changed, this, &Lazy::update);
  connect(this, &Lazy::inputsChanged, this, [this] {
    // Without a child this does nothing: update() hands over inputs_ when it makes one.
    for (auto input = inputs_.cbegin(); item_ && input != inputs_.cend(); ++input)
      item_->setProperty(qPrintable(input.key()), input.value());
  });
}

void Lazy::componentComplete() {
  QQuickItem::componentComplete();
  update();
}

void Lazy::update() {
  if (!isComponentComplete() || (active_ && view_) == (item_ != nullptr)) return;
  if (item_) {
    // Hidden at once, since the deletion waits for the event loop.
    item_->setVisible(false);
    item_->deleteLater();  // It may be the one that asked for its own end.
    item_ = nullptr;
    setImplicitSize(0, 0);
    Q_EMIT itemChanged();
    return;
  }
  QObject* object = view_->beginCreate(view_->creationContext());
  item_ = qobject_cast<QQuickItem*>(object);
  if (!item_) {
    qmlWarning(this) << view_->errorString();
    delete object;
    return;
  }
  // Between beginCreate() and completeCreate(), so that required properties are filled and the
  // child completes with its values and parent in place.
  if (!inputs_.isEmpty()) view_->setInitialProperties(object, inputs_);
  item_->setParent(this);
  item_->setParentItem(this);
  view_->completeCreate();
  connect(item_, &QQuickItem::implicitWidthChanged, this, &Lazy::takeImplicitSize);
  connect(item_, &QQuickItem::implicitHeightChanged, this, &Lazy::takeImplicitSize);
  takeImplicitSize();
  item_->setSize(size());
  Q_EMIT itemChanged();
}

void Lazy::takeImplicitSize() {
  if (item_) setImplicitSize(item_->implicitWidth(), item_->implicitHeight());
}

void Lazy::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (item_) item_->setSize(now.size());
}
