#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// What is known of the way of edits to the back end.
class SyncSource : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  virtual bool isOnline() const = 0;
  /// Something that was made here hasn't reached the back end yet. Also until it is known.
  virtual bool isUploading() const = 0;
  /// Edits that aren't in the project's file yet.
  virtual bool isUnsaved() const = 0;

 Q_SIGNALS:
  void onlineChanged();
  void uploadingChanged();
  void unsavedChanged();
};
