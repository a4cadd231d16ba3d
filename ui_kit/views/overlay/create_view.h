#pragma once

#include <QQmlComponent>
#include <QQuickItem>
#include <QVariantMap>

/// The file of a view of the module Orvo.`module`.
QUrl viewFile(const QString& module, const QString& type);

/// Makes a view inside `parent`, which owns it. Null, and a warning, when it can't be made.
QQuickItem* createView(QQmlComponent& component, QQuickItem* parent, const QVariantMap& properties = {});

/// Makes a part of one of this module's controls, for controls that have it only at times. Null when the
/// control is already on its way out.
QQuickItem* createPart(QQuickItem* control, const QString& type, const QVariantMap& properties = {});

/// The engine of the views in a window. Null while it has none.
QQmlEngine* engineOf(const QQuickWindow* window);
