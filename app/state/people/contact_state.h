#pragma once

#include <QStringList>

#include "app/models/contact.h"

namespace ContactStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(ContactStatus)
enum class Value { Initial, Loading, Success, Failure };
Q_ENUM_NS(Value)
}  // namespace ContactStatuses
using ContactStatus = ContactStatuses::Value;

struct ContactState {
  ContactStatus status = ContactStatus::Initial;
  QList<Contact> contacts;  ///< Without the trash, by last and first name.
  std::optional<Contact> selectedContact;
  QStringList additionalSelectedContactIds;  ///< Selected besides `selectedContact`.
  std::optional<QString> errorMessage;       ///< The last failure. Stays until the next one.

  bool operator==(const ContactState&) const = default;
};
