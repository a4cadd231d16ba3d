#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// The output level as its controls show it, in whole percents from 0 to 100.
class OutputLevel : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// What the application says, in percent. A new value counts at once, but not while `held`.
  Q_PROPERTY(double source READ source WRITE setSource NOTIFY sourceChanged)
  /// A hand is moving the level.
  Q_PROPERTY(bool held MEMBER held_ NOTIFY heldChanged)
  Q_PROPERTY(int percent READ percent NOTIFY percentChanged)
  Q_PROPERTY(QString text READ text NOTIFY percentChanged)
  Q_PROPERTY(QString icon READ icon NOTIFY percentChanged)

 public:
  using QObject::QObject;

  double source() const { return source_; }
  void setSource(double percent);
  int percent() const { return percent_; }
  QString text() const { return QString::number(percent_) + u'%'; }
  QString icon() const;

  /// The user's wish: heard at once, kept by commit().
  Q_INVOKABLE void set(double percent);
  Q_INVOKABLE void commit() { Q_EMIT committed(percent_); }
  /// Silence, or what was last heard.
  Q_INVOKABLE void toggleMute();

 Q_SIGNALS:
  void changed(double percent);
  void committed(double percent);
  void sourceChanged();
  void heldChanged();
  void percentChanged();

 private:
  void show(double percent);

  double source_ = 0;
  bool held_ = false;
  int percent_ = 0;
  int lastHeard_ = 50;
};
