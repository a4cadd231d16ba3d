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

  /// A step that came by itself.
  struct Arrival {
    quint64 version = 0;  ///< of the edit in which it was there
    /// The newest step when the user asked for it, as for speech that had to be made; -1: they haven't.
    qint64 askedAfter = -1;
    bool operator==(const Arrival&) const = default;
  };
  /// By their ids. The user has made the others.
  QHash<qint64, Arrival> arrivals;

  /// What can be undone in this version of the edit. Steps that are new came by themselves, unless
  /// noteEdited() says otherwise.
  void setSteps(const QList<EditorHistoryEntry>& steps, quint64 version) {
    const qint64 newest = newestStep();
    for (const EditorHistoryEntry& step : steps)
      if (step.entryId > newest) arrivals.insert(step.entryId, {version});
    undoList = steps;
  }
  /// The user has edited: what is newer than this step is theirs.
  void noteEdited(qint64 before) {
    arrivals.removeIf([&](const auto& step) { return step.key() > before; });
  }
  /// The one that was made last, wherever it stands. 0: none.
  qint64 newestStep() const {
    return canUndo() ? std::ranges::max(undoList, {}, &EditorHistoryEntry::entryId).entryId : 0;
  }
  /// The newest step that the user has made, or seen in this version of the edit. What they asked for is
  /// theirs as of then. 0: none.
  qint64 newestKnownStep(quint64 seenVersion) const {
    const auto known = std::ranges::find_if(undoList, [&](const EditorHistoryEntry& step) {
      return arrivals.value(step.entryId).version <= seenVersion;
    });
    const qint64 newest = known == undoList.end() ? 0 : known->entryId;
    const auto asked = std::find_if(undoList.begin(), known, [&](const EditorHistoryEntry& step) {
      return arrivals.value(step.entryId).askedAfter >= newest;
    });
    return asked == known ? newest : asked->entryId;
  }
  bool hasStep(qint64 step) const {
    return std::ranges::find(undoList, step, &EditorHistoryEntry::entryId) != undoList.end();
  }
  /// Whether the user has made a step behind this one.
  bool isEditedSince(qint64 step) const {
    return std::ranges::any_of(undoList, [&](const EditorHistoryEntry& each) {
      return each.entryId > step && !arrivals.contains(each.entryId);
    });
  }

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
