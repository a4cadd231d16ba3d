#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QObject>
#include <QVariant>
#include <functional>

/// The settings of a Linux desktop that it offers through its portal. Each is reported once it is known, and
/// whenever it changes. A desktop without a portal reports nothing.
class DesktopPortal : public QObject {
  Q_OBJECT

 public:
  struct Setting {
    QString key;
    QVariant value;
  };
  static inline const QString colorScheme = QStringLiteral("color-scheme");  // 1 is dark.
  static inline const QString animations = QStringLiteral("enable-animations");

  DesktopPortal(QDBusConnection bus, std::function<void(Setting)> learned);

 private Q_SLOTS:
  void changeArrived(const QDBusMessage& change);

 private:
  void report(const QString& group, const QString& key, const QVariant& value);

  std::function<void(Setting)> learned_;
};
