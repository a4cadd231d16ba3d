#pragma once

#include "app/models/contact.h"
#include "app/models/recording.h"
#include "core/state/shared_list.h"

/// What was deleted and can still come back, the last deleted first.
struct TrashState {
  SharedList<Recording> recordings;
  QList<Contact> contacts;
  bool isEmptying = false;

  bool isEmpty() const { return recordings.isEmpty() && contacts.isEmpty(); }
  bool operator==(const TrashState&) const = default;
};
