#pragma once

#include <QObject>
#include <memory>

/// Keeps the holder of a dialog that was closed for another turn: until then its view is still there, and
/// bound to it.
template <class Holder>
void letGoAfterView(std::shared_ptr<Holder> holder) {
  auto* last = new QObject;
  QObject::connect(last, &QObject::destroyed, [holder] {});
  QMetaObject::invokeMethod(last, &QObject::deleteLater, Qt::QueuedConnection);
}
