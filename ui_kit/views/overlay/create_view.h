#pragma once

#include <QQmlComponent>
#include <QQuickItem>
#include <QVariantMap>

/// The file of a view of the module Orvo.`module`.
QUrl viewFile(const QString& module, const QString& type);

/// Makes a view inside `parent`, which owns it. Null, and a warning, when it can't be made.
QQuickItem* createView(QQmlComponent& component, QQuickItem* parent, const QVariantMap& properties = {});

/// The engine of the views in a window. Null while it has none.
QQmlEngine* engineOf(const QQuickWindow* window);
