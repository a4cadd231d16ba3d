#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// Sizes of files as people read them.
class ByteFormat : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// "1.50 GB", "1.5 MB", "2 KB", "12 B".
  Q_INVOKABLE static QString formatBytes(qint64 bytes);
  /// "0.5 of 2.0 MB": both in the unit that fits the total. `totalPrefix` stands before the total, for
  /// example "≥" when only the least is known.
  Q_INVOKABLE static QString formatBytePair(qint64 done, qint64 total, const QString& totalPrefix = {});
};
