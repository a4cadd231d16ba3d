#pragma once

#include "app/models/contact.h"
#include "app/models/recording.h"
#include "core/state/shared_list.h"

/// What was deleted and can still come back, the last deleted first.
struct TrashState {
  SharedList<Recording> recordings;
  QList<Contact> contacts;
  bool isEmptying = false;

  int count() const { return int(recordings.size()) + int(contacts.size()); }
  bool isEmpty() const { return count() == 0; }
  bool operator==(const TrashState&) const = default;
};
