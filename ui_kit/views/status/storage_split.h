#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQmlEngine>
#include <algorithm>

/// How a device's bytes divide into this program's, others' and free ones, as fractions that sum up to 1.
struct StorageSplit {
  Q_GADGET
  QML_VALUE_TYPE(storageSplit)
  Q_PROPERTY(double app MEMBER app)
  Q_PROPERTY(double other MEMBER other)
  Q_PROPERTY(double free MEMBER free)

 public:
  double app = 0;
  double other = 0;
  double free = 0;

  static StorageSplit of(double totalBytes, double freeBytes, double appBytes) {
    const double total = std::max(1.0, totalBytes), free = std::clamp(freeBytes, 0.0, total),
                 app = std::clamp(appBytes, 0.0, total - free);
    return {app / total, (total - free - app) / total, free / total};
  }
  bool operator==(const StorageSplit&) const = default;
};

/// For views.
class StorageSplits : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static StorageSplit of(double totalBytes, double freeBytes, double appBytes) {
    return StorageSplit::of(totalBytes, freeBytes, appBytes);
  }
};
