#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QRectF>
#include <QVector2D>

/// A highlight that glides from one place to another: it stretches towards the new place, then draws in
/// behind itself. `t` runs from 0 to 1.
class SelectionGlide : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Between two spans, each a pair of start and end.
  Q_INVOKABLE static QVector2D span(QVector2D from, QVector2D to, double t);
  Q_INVOKABLE static QRectF rect(QRectF from, QRectF to, double t);
};
