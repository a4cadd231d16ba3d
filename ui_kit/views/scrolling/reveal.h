#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

/// Scrolls every page around `item` until this part of the item is in sight. Pages that are lower than the
/// part stay where they are.
void reveal(const QQuickItem* item, const QRectF& part);

/// Lets views scroll a part of an item into sight.
class Scrolling : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static void reveal(const QQuickItem* item, const QRectF& part) { ::reveal(item, part); }
};
