#pragma once

#include "app/models/contact.h"
#include "app/models/recording.h"
#include "sync/database.h"

/// A recording in which a person speaks.
struct ContactAppearance {
  Recording recording;    ///< As in lists: without transcript and metadata.
  bool isHost = false;    ///< Otherwise a guest.
  QList<Contact> others;  ///< Who else speaks in it, by name.

  bool operator==(const ContactAppearance& other) const = default;
};

/// Where the person's linked voices are heard, the newest first. Without the trash.
Task<QList<ContactAppearance>> getAppearances(std::shared_ptr<Database> database, QString contactId,
                                              QString ownerId);
