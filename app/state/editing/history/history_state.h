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

  /// The steps that came by themselves, each with the version of the edit in which it was there. The user has
  /// made the others.
  QHash<qint64, quint64> arrivedSteps;

  /// What can be undone in this version of the edit. Steps that are new came by themselves, unless
  /// noteEdited() says otherwise.
  void setSteps(const QList<EditorHistoryEntry>& steps, quint64 version) {
    for (const EditorHistoryEntry& step : steps) {
      if (step.entryId <= newestStep()) break;
      arrivedSteps.insert(step.entryId, version);
    }
    undoList = steps;
  }
  /// The user has edited: what is newer than this step is theirs.
  void noteEdited(std::optional<qint64> before) {
    arrivedSteps.removeIf([&](const auto& step) { return step.key() > before; });
  }
  std::optional<qint64> newestStep() const {
    return canUndo() ? std::optional(undoList.first().entryId) : std::nullopt;
  }
  /// The newest step that the user has made, or seen in this version of the edit.
  std::optional<EditorHistoryEntry> newestKnownStep(quint64 seenVersion) const {
    const auto step = std::ranges::find_if(undoList, [&](const EditorHistoryEntry& each) {
      return arrivedSteps.value(each.entryId) <= seenVersion;
    });
    return step == undoList.end() ? std::nullopt : std::optional(*step);
  }
  std::optional<qint64> editedStep() const {
    const auto step = newestKnownStep(0);
    return step ? std::optional(step->entryId) : std::nullopt;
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
