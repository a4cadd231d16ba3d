#pragma once

#include "app/state/editing/session/edit_session.h"
#include "core/waiting/task.h"

/// What the engine records while this lives is one step of the history, also speech that was asked for in it
/// and comes later. It ends also when the work was cancelled, and with the recording: the engine may hold
/// another one afterwards.
class HistoryStep {
 public:
  /// `continued`: it was asked for before what was taken back last, and is a part of this step, if not 0.
  HistoryStep(EditSession& session, const EditScope& scope, std::optional<qint64> continued = {})
      : scope_(scope),
        engine_(session.engine(scope)),
        hasEnded_(session.isClosing()),
        closing_(session.closing().listen([this](const EditScope&) { end(); })) {
    if (hasEnded_) return;
    launch(continued ? engine_.continueCompound(*continued) : engine_.beginCompound(), "beginCompound");
  }
  ~HistoryStep() { end(); }
  HistoryStep(const HistoryStep&) = delete;
  HistoryStep& operator=(const HistoryStep&) = delete;

 private:
  void end() {
    if (!std::exchange(hasEnded_, true) && !scope_.isOver()) launch(engine_.endCompound(), "endCompound");
  }

  const EditScope scope_;
  const OrvoEditorHandle engine_;
  bool hasEnded_;
  Subscription closing_;
};
