#pragma once

#include <QDateTime>
#include <QList>
#include <algorithm>

#include "app/services/editor/editor_history_entry.h"
#include "core/values/units.h"
#include "ui_kit/views/editor/model/undo_redo_event_type.h"

/// A named version of the edit.
struct CompositionInfo {
  quint64 commitId = 0;  ///< 0 is the recording as it was, "Original".
  QString name;
  double durationSeconds = 0;
  bool isRaw = false;
  std::optional<QDateTime> createdAt;  ///< Local time.

  QString displayName() const { return isRaw ? QStringLiteral("Original") : name; }
  bool operator==(const CompositionInfo&) const = default;
};

/// Compositions, what can be undone, and proposed edits.
struct HistoryState {
  /// The composition that is edited. None before a project is open.
  std::optional<quint64> currentCommitId;
  QList<CompositionInfo> compositions;
  /// The current composition was made from this one, and goes on with its conversation with the assistant.
  std::optional<quint64> inheritMarkerFrom;
  /// That one keeps the conversation too.
  bool keepSourceMarker = false;

  /// Newest first.
  QList<EditorHistoryEntry> undoList, redoList;
  /// This very state came of it. Gone with the next one.
  std::optional<UndoRedoEventType> lastUndoRedoEvent;

  bool hasPendingEdits = false;
  std::optional<quint64> selectedGroupId;
  /// What the user asked for last has brought that.
  bool isGroupAwaited = false;

  bool canUndo() const { return !undoList.isEmpty(); }
  bool canRedo() const { return !redoList.isEmpty(); }
  const CompositionInfo* composition(quint64 commitId) const {
    const auto found = std::ranges::find(compositions, commitId, &CompositionInfo::commitId);
    return found == compositions.end() ? nullptr : &*found;
  }
  /// How long the current composition is: its words and the music that was added.
  Seconds duration() const {
    const CompositionInfo* const current = currentCommitId ? composition(*currentCommitId) : nullptr;
    return Seconds(current ? current->durationSeconds : 0);
  }
  bool operator==(const HistoryState&) const = default;
};
