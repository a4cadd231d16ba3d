#pragma once

#include "app/models/contact.h"
#include "app/models/multitrack_preparation.h"
#include "app/models/recording.h"
#include "core/state/shared_list.h"

/// What was deleted and can still come back, the last deleted first.
struct TrashState {
  SharedList<Recording> recordings;
  QList<Contact> contacts;
  QList<MultitrackPreparation> preparations;  ///< Latest edit first.
  bool isEmptying = false;

  int count() const { return int(recordings.size() + contacts.size() + preparations.size()); }
  bool isEmpty() const { return count() == 0; }
  bool operator==(const TrashState&) const = default;
};
