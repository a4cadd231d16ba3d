#pragma once

#include "app/models/contact.h"
#include "app/models/recording.h"

/// A recording in which a person speaks.
struct ContactAppearance {
  Q_GADGET
  QML_VALUE_TYPE(contactAppearance)
  Q_PROPERTY(Recording recording MEMBER recording)
  Q_PROPERTY(bool isHost MEMBER isHost)
  Q_PROPERTY(QList<Contact> others MEMBER others)
  Q_PROPERTY(QString othersLabel READ othersLabel)

 public:
  Recording recording;    ///< As in lists: without transcript and metadata.
  bool isHost = false;    ///< Otherwise a guest.
  QList<Contact> others;  ///< Who else speaks in it, by name.

  /// "Ann, Bo +2".
  QString othersLabel() const;
  bool operator==(const ContactAppearance& other) const = default;
};
