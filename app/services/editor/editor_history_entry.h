#pragma once

#include "bridge/records/composition_records.h"

using EditorHistoryKind = HistoryEntryKind;

/// One step that can be undone or redone.
struct EditorHistoryEntry {
  EditorHistoryKind kind = EditorHistoryKind::other;
  std::optional<quint32> count;
  qint64 entryId = 0;
  bool operator==(const EditorHistoryEntry&) const = default;
};
