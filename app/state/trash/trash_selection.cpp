#include "app/state/trash/trash_selection.h"

namespace {

/// The place of the selected item among recordings and people together. -1: it isn't there.
qsizetype placeOf(const TrashState& trash, const SelectedInTrash& selected) {
  qsizetype place = 0;
  for (const Recording& recording : trash.recordings) {
    if (recording.id == selected.recordingId) return place;
    place++;
  }
  for (const Contact& contact : trash.contacts) {
    if (contact.id == selected.contactId) return place;
    place++;
  }
  return -1;
}

}  // namespace

TrashSelection resolveTrashSelection(const TrashState& current, const TrashState* previous,
                                     const SelectedInTrash& selected) {
  if (previous && placeOf(current, selected) >= 0) return {TrashSelection::Keep};
  const qsizetype recordings = qsizetype(current.recordings.size()),
                  count = recordings + current.contacts.size();
  if (count == 0) return {TrashSelection::Clear};
  const qsizetype gap = previous ? placeOf(*previous, selected) : -1;
  const qsizetype place = std::clamp<qsizetype>(gap, 0, count - 1);
  TrashSelection next{.kind = TrashSelection::Select, .isReplacement = gap >= 0};
  if (place < recordings)
    next.item = current.recordings[place];
  else
    next.item = current.contacts[place - recordings];
  return next;
}
