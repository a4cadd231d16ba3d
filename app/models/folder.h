#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>
#include <optional>

#include "app/models/record_stamps.h"

class Row;

/// A group of recordings that the user named. A recording names its folder, never the other way round.
struct Folder {
  Q_GADGET
  QML_VALUE_TYPE(folder)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString ownerId MEMBER ownerId)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString description READ shownDescription)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString color MEMBER color)
  Q_PROPERTY(QString createdAt MEMBER createdAt)
  Q_PROPERTY(QString updatedAt MEMBER updatedAt)

 public:
  QString id;
  QString ownerId;
  QString title;
  std::optional<QString> description;
  QString icon;
  QString color;  ///< "#" and six hexadecimal digits.
  QString createdAt;
  QString updatedAt;

  static Folder fromRow(const Row& row);
  static Folder create(const QString& color, const QString& ownerId, const QString& title) {
    const QString now = storedNow();
    return {newId(), ownerId, title, std::nullopt, QStringLiteral("folder"), color, now, now};
  }

  QString key() const { return id; }  ///< For list models.

  /// For logs.
  QString toString() const {
    return QStringLiteral("Folder(id: %1, title: %2, icon: %3, color: %4)").arg(id, title, icon, color);
  }

  bool operator==(const Folder&) const = default;

 private:
  QString shownDescription() const { return description.value_or(QString()); }
};
