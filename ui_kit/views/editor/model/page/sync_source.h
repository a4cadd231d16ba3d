#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/waiting/task.h"

/// What is known of the way of edits to the back end.
class SyncSource : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  virtual bool isOnline() const = 0;
  virtual bool isUploading() const = 0;
  /// Edits that aren't in the project's file yet.
  virtual bool isUnsaved() const = 0;
  /// Writes that the back end doesn't have yet.
  virtual Task<int> countWaitingWrites() = 0;

 Q_SIGNALS:
  void onlineChanged();
  void uploadingChanged();
  void unsavedChanged();
};
