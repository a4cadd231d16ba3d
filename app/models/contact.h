#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>
#include <optional>

class Row;

/// A person in the user's recordings. Two contacts are equal when everything but `createdAt` is.
struct Contact {
  Q_GADGET
  QML_VALUE_TYPE(contact)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString ownerId MEMBER ownerId)
  Q_PROPERTY(QString email READ shownEmail)
  Q_PROPERTY(QString firstName MEMBER firstName)
  Q_PROPERTY(QString lastName READ shownLastName)
  Q_PROPERTY(QString jobTitle READ shownJobTitle)
  Q_PROPERTY(QString avatarFileId READ shownAvatarFileId)
  Q_PROPERTY(QString color READ shownColor)
  Q_PROPERTY(QString fullName READ fullName)
  Q_PROPERTY(QString displayName READ displayName)
  Q_PROPERTY(bool hasAvatar READ hasAvatar)
  Q_PROPERTY(bool isDeleted READ isDeleted)
  Q_PROPERTY(QString deletedAt READ shownDeletedAt)

 public:
  QString id;
  QString ownerId;
  std::optional<QString> email;
  QString firstName;
  std::optional<QString> lastName;
  std::optional<QString> jobTitle;
  std::optional<QString> avatarFileId;
  std::optional<QString> color;  ///< "#" and six upper-case hexadecimal digits.
  std::optional<QString> deletedAt;
  QString createdAt;
  QString updatedAt;

  static Contact fromRow(const Row& row);

  struct Details {
    std::optional<QString> color;
    QString email;
    QString firstName;
    QString jobTitle;
    QString lastName;
    QString ownerId;
  };
  /// A new contact from what was typed: names are trimmed, what is empty is absent.
  static Contact create(const Details& details);

  QString key() const { return id; }  ///< For list models.

  /// First and last name, or the address, or "Unnamed Contact".
  QString displayName() const;
  QString fullName() const;
  bool hasAvatar() const { return avatarFileId && !avatarFileId->isEmpty(); }
  bool isDeleted() const { return deletedAt.has_value(); }

  /// For logs.
  QString toString() const;

  bool operator==(const Contact& other) const;

 private:
  QString shownEmail() const { return email.value_or(QString()); }
  QString shownLastName() const { return lastName.value_or(QString()); }
  QString shownJobTitle() const { return jobTitle.value_or(QString()); }
  QString shownAvatarFileId() const { return avatarFileId.value_or(QString()); }
  QString shownColor() const { return color.value_or(QString()); }
  QString shownDeletedAt() const { return deletedAt.value_or(QString()); }
};
