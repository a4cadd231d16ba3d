// Records about pending groups, compositions and history.
#pragma once

#include "bridge/wire/wire_types.h"

/// Proposed edits that wait to be accepted or rejected together.
struct GroupInfo {
  quint64 groupId = 0;
  QString toolName;  // what proposed them
  quint64 insertCount = 0;
  quint64 deleteCount = 0;

  bool operator==(const GroupInfo&) const = default;
  WIRE_FIELDS(groupId, toolName, insertCount, deleteCount)
};

/// A composition: a saved version of the edit.
struct CommitInfo {
  quint64 commitId = 0;
  std::optional<QString> name;
  double durationSeconds = 0;
  bool isRaw = false;     // the first one, before any edit
  quint64 createdAt = 0;  // seconds since 1970 in UTC; 0: not known

  bool operator==(const CommitInfo&) const = default;
  WIRE_FIELDS(commitId, name, durationSeconds, isRaw, createdAt)
};

/// A copied composition: its id.
struct DuplicatedCommit {
  quint64 commitId = 0;
  double auxiliary = 0;

  bool operator==(const DuplicatedCommit&) const = default;
  WIRE_FIELDS(commitId, auxiliary)
};

WIRE_ENUM(HistoryEntryKind, delete_, paste, replace, insertSilence, resizeSilence, inpaint, changeSpeed,
          assistantApplyAll, discardEdits, restoreCommit, createComposition, duplicateComposition,
          separateNoise, other)

struct HistoryEntryFfi {
  HistoryEntryKind kind = HistoryEntryKind::other;
  std::optional<QString> label;
  std::optional<quint32> count;
  std::optional<qint64> reference;
  qint64 entryId = 0;

  bool operator==(const HistoryEntryFfi&) const = default;
  WIRE_FIELDS(kind, label, count, reference, entryId)
};

/// The history of the active composition, most recent entry first.
struct HistoryJournalFfi {
  WireList<HistoryEntryFfi> undoEntries;
  WireList<HistoryEntryFfi> redoEntries;

  bool operator==(const HistoryJournalFfi&) const = default;
  WIRE_FIELDS(undoEntries, redoEntries)
};
