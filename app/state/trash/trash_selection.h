#pragma once

#include <variant>

#include "app/state/trash/trash_state.h"

/// What the trash selects after it has changed.
struct TrashSelection {
  enum Kind { Keep, Clear, Select };
  Kind kind = Keep;
  /// What to select.
  std::variant<std::monostate, Recording, Contact> item = {};
  /// It takes the place of a selected item that has left the trash.
  bool isReplacement = false;
};

/// What is selected now. Empty ids: nothing.
struct SelectedInTrash {
  QString recordingId;
  QString contactId;
};

/// `previous` is the trash before the change. Without it the selection begins anew with the first item, as
/// when the trash is opened.
TrashSelection resolveTrashSelection(const TrashState& current, const TrashState* previous,
                                     const SelectedInTrash& selected);
