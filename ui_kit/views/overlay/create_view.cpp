/*
 * Makes QML views from C++ and hangs them into an existing item tree. createPart() finds a
 * component in the Kit module and leaves the making to createView(), which sets up the new item
 * before its creation is completed.
 */
#include "ui_kit/views/overlay/create_view.h"

#include <QQmlContext>
#include <QQmlEngine>
#include <QQuickWindow>

QUrl viewFile(const QString& module, const QString& type) {
  return QUrl(QStringLiteral("qrc:/qt/qml/Orvo/%1/%2.qml").arg(module, type));
}

QQuickItem* createView(QQmlComponent& component, QQuickItem* parent, const QVariantMap& properties) {
  QQmlContext* context = component.creationContext();
  // Within that of its parent: otherwise its bindings still run while both are deleted.
  if (!context) context = qmlContext(parent);
  QObject* made = component.beginCreate(context ? context : component.engine()->rootContext());
  auto* item = qobject_cast<QQuickItem*>(made);
  if (!item) {
    qWarning("A view could not be made: %s", qPrintable(component.errorString()));
    // The component may have made an object that is no item; if it made none, this deletes null,
    // which does nothing.
    delete made;
    return nullptr;
  }
  // Properties and parent are set before completeCreate(), so that completion handlers already
  // find them.
  component.setInitialProperties(item, properties);
  item->setParent(parent);
  item->setParentItem(parent);
  component.completeCreate();
  return item;
}

QQuickItem* createPart(QQuickItem* control, const QString& type, const QVariantMap& properties) {
  QQmlEngine* engine = qmlEngine(control);
  if (!engine) return nullptr;
  QQmlComponent component(engine, viewFile(QStringLiteral("Kit"), type));
  return createView(component, control, properties);
}

QQmlEngine* engineOf(const QQuickWindow* window) {
  if (QQmlEngine* engine = qmlEngine(window)) return engine;
  // A window that QML didn't make has no engine of its own, so the first view in it that has one
  // provides it.
  for (QQuickItem* item : window->contentItem()->childItems())
    if (QQmlEngine* engine = qmlEngine(item)) return engine;
  return nullptr;
}
