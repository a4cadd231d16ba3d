#pragma once

#include "app/state/editing/edit_controller.h"

inline std::optional<qint64> newestStep(const HistoryState& history) {
  return history.canUndo() ? std::optional(history.undoList.first().entryId) : std::nullopt;
}

/// What the user sees of the edit. What arrives by itself may wait, until no hand is on its way to a word.
class SeenEdit : public EditController {
 public:
  explicit SeenEdit(EditSession& session)
      : EditController(session), refreshed_(session.refreshed().listen([this] { followEdits(); })) {}

  /// What the open text shows instead of the newest words. None: it shows those.
  Observable<std::optional<TranscriptSnapshot>>& older() { return older_; }
  const TranscriptSnapshot& words() const {
    return older_.value() ? *older_.value() : session_.state().transcript;
  }
  /// What the user has done last: the version of the edit that came of it, of which they know everything, and
  /// its newest step.
  quint64 editedVersion() const { return editedVersion_; }
  std::optional<qint64> editedStep() const { return editedStep_; }
  void noteEdited(const TranscriptEditState& state) {
    editedVersion_ = state.transcript.version();
    editedStep_ = newestStep(state.history);
  }

 private:
  void followEdits() {
    if (!session_.state().hasArrived) noteEdited(session_.state());
  }

  Observable<std::optional<TranscriptSnapshot>> older_;
  quint64 editedVersion_ = 0;
  std::optional<qint64> editedStep_;
  Subscription refreshed_;
};
