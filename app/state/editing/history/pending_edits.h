#pragma once

#include <QSet>

#include "app/state/editing/edit_controller.h"

class TextEdits;

/// Edits that are proposed: they wait in groups, to be accepted or discarded.
class PendingEdits : public EditController {
 public:
  PendingEdits(EditSession& session, TextEdits& text);

  // ---- Deciding. The next group is selected afterwards.

  Task<EditResult> acceptGroup(EditScope scope, quint64 groupId);
  Task<EditResult> discardGroup(EditScope scope, quint64 groupId);
  /// All: for the user those that are seen.
  Task<EditResult> acceptPendingEdits(EditScope scope);
  Task<EditResult> rejectPendingEdits(EditScope scope);
  /// Lets a proposed deletion be about other units. Gives its new group; nothing when it stays as it was.
  Task<std::optional<quint64>> retargetPendingDelete(EditScope scope, quint64 groupId, UnitRange units);

  // ---- What the user has seen. What arrives by itself may wait, or not have been read yet.

  /// The words that the open text has shown instead of the newest. None: those.
  Observable<std::optional<TranscriptSnapshot>>& olderWords() { return olderWords_; }
  /// Whoever waits for speech knows of it as soon as it is there.
  const TranscriptSnapshot& seenWords() const;

  // ---- Going through them

  /// In the order of the transcript.
  Task<QList<GroupInfo>> getPendingGroups(EditScope scope);
  /// The ids of the pending groups that are seen, in the order of the transcript.
  QList<quint64> groupIds() const;
  /// `arrival` are the units that playback may pass on its way to the group without deselecting it.
  void selectGroup(quint64 groupId, std::optional<UnitRange> arrival = {});
  /// Also while it waits to be shown: the text goes to it when it is.
  void selectFirstGroup();
  /// With `seekPlayer` playback is put a few words before it.
  Task<> navigateToGroupAtIndex(EditScope scope, int index, bool seekPlayer = false);

  // ---- For the usage statistics

  /// The group came of a correction with synthesised speech.
  void noteSpokenGroup(quint64 groupId) { spokenGroups_.insert(groupId); }
  /// The user has taken this step back.
  void noteUndone(const EditScope& scope, qint64 step);

 private:
  enum class Decision { Accepted, Discarded };
  Task<EditResult> decideGroup(EditScope scope, quint64 groupId, Decision decision);
  Task<EditResult> decideAll(EditScope scope, Decision decision);
  Task<std::optional<quint64>> moveDeletion(EditTurn turn, quint64 groupId);
  void record(const EditScope& scope, const QList<GroupInfo>& groups, Decision decision);
  void tagNewestStep(const EditScope& scope, const TranscriptEditState& state,
                     const QList<GroupInfo>& groups);
  Task<std::optional<UnitRange>> seekBeforeGroup(EditScope scope, quint64 groupId);
  void recordingLoaded();
  void playheadMoved(const Playhead& playhead);

  TextEdits& text_;
  Observable<std::optional<TranscriptSnapshot>> olderWords_;
  QSet<quint64> spokenGroups_;
  /// The tools whose proposals a step of the history accepted, by the step's id.
  QHash<qint64, QStringList> toolsOfSteps_;
  std::optional<UnitRange> arrival_;
  Subscription loaded_, playhead_;
};

/// As a part of another change of the state.
void selectGroupIn(TranscriptEditState& next, quint64 groupId);
