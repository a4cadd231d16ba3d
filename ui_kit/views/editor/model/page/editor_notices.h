#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// Something that takes long, while it runs.
struct BusyNotice {
  Q_GADGET
  QML_VALUE_TYPE(busyNotice)
  Q_PROPERTY(bool shown MEMBER shown)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(bool canCancel MEMBER canCancel)
  Q_PROPERTY(bool blocksInput MEMBER blocksInput)

 public:
  bool shown = false;
  QString label = QStringLiteral("Processing…");
  bool canCancel = false;
  bool blocksInput = true;  ///< Nothing in the editor can be clicked meanwhile.

  bool operator==(const BusyNotice&) const = default;
};

/// What the editor tells above everything else.
class EditorNotices : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")
  Q_PROPERTY(BusyNotice busy READ busy NOTIFY busyChanged)
  /// From 0 to 1; 0 while it isn't known.
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
  /// Why a correction failed. Stays until it is dismissed.
  Q_PROPERTY(QString failure READ failure NOTIFY failureChanged)

 public:
  using QObject::QObject;

  virtual BusyNotice busy() const = 0;
  virtual double progress() const = 0;
  virtual QString failure() const = 0;
  Q_INVOKABLE virtual void cancel() = 0;
  Q_INVOKABLE virtual void dismissFailure() = 0;

 Q_SIGNALS:
  void busyChanged();
  void progressChanged();
  void failureChanged();
};
