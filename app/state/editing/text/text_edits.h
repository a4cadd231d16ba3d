#pragma once

#include "app/state/editing/edit_controller.h"
#include "core/waiting/generation.h"

/// Changes the transcript at once. All places are state indices of `state().transcript` as it is at the call.
/// A range goes from the smallest to the largest of the indices, whatever lies between.
class TextEdits : public EditController {
 public:
  explicit TextEdits(EditSession& session)
      : EditController(session), seeks_(session.playhead().listen([this](const Playhead& playhead) {
          if (playhead.isSeek || session_.state().playback.isPlaying) gap_.reset();
        })) {}

  // ---- Direct edits of the user. A failure is told; the outcome says why something was refused.

  /// `parkAtIndexAfterEdit` counts in what is left: the playhead goes there, unless it plays.
  Task<EditOutcome> deleteAtIndices(EditScope scope, QList<quint64> indices,
                                    std::optional<quint64> parkAtIndexAfterEdit = {});
  /// Whether words were just taken out directly before this unit. Where somebody went since, there is no gap.
  bool isBehindGap(quint64 stateIndex) const;
  Task<EditOutcome> cutTimeRange(EditScope scope, TimeRange range);
  /// Behind the unit.
  Task<EditOutcome> insertSilence(EditScope scope, quint64 stateIndex, Milliseconds duration);
  Task<EditOutcome> resizeSilence(EditScope scope, quint64 stateIndex, Milliseconds duration);

  // ---- What was there before

  /// Brings deleted words back before the unit at `stateIndex`, or in place of a range. The engine knows
  /// which pauses come with them. Without words the range is deleted.
  Task<EditResult> restoreUnits(EditScope scope, QList<quint64> words, quint64 stateIndex,
                                std::optional<UnitRange> replacing = {});
  /// Puts these units there as they were recorded. A failure is told.
  Task<EditResult> resetUnits(EditScope scope, QList<quint64> unitIds, UnitRange range);

  // ---- Speakers and paragraphs

  Task<EditResult> assignSpeakerAtIndices(EditScope scope, QList<quint64> indices, QString speakerId);
  Task<EditResult> addParagraphBreak(EditScope scope, quint64 stateIndex);
  Task<EditResult> clearParagraphBreak(EditScope scope, quint64 stateIndex);

  // ---- The playhead

  Task<> goToStateIndex(EditScope scope, quint64 stateIndex, bool startPlayback = false);
  /// After an edit: goes to the unit, unless something plays or the unit is gone.
  Task<> parkAtUnit(EditScope scope, std::optional<quint64> unitId);
  /// Until playback has got there.
  void setHighlight(quint64 stateIndex);

 private:
  using EngineCall = std::function<Task<>(const OrvoEditorHandle& engine, const EditTurn& turn)>;
  Task<EditOutcome> edit(EditScope scope, EditPlan plan, EngineCall call);
  Task<EditResult> setParagraphStart(EditScope scope, quint64 stateIndex, bool isStart);

  Generation moves_;
  std::optional<quint64> gap_;  ///< The id of the unit behind it.
  Subscription seeks_;
};

/// From the smallest to the largest. Nothing for an empty list.
std::optional<UnitRange> rangeOf(const QList<quint64>& indices);

/// A place between two units, which is found again after other edits.
class InsertionPoint {
 public:
  /// Before the unit at `index`; the transcript's size stands for its end.
  InsertionPoint(const TranscriptSnapshot& transcript, quint64 index);
  /// For `EditPlan::units`. None while there are no units at all.
  std::optional<UnitRange> anchor() const { return anchor_; }
  quint64 indexIn(const EditTurn& turn) const { return isBehind_ ? turn.units.end : turn.units.first; }

 private:
  std::optional<UnitRange> anchor_;
  bool isBehind_ = false;
};
