#pragma once

#include "app/state/editing/session/edit_plan.h"
#include "bridge/transcript/transcript_snapshot.h"
#include "core/state/event_stream.h"

class EditSession;

/// Lets playback stand still while an edit is made, and go on afterwards, unless somebody played or paused in
/// between. What goes wrong with it is logged and never harms the edit.
class PlaybackPause {
 public:
  explicit PlaybackPause(EditSession& session);

  Task<> begin(EditScope scope);
  /// Playback that was inside the changed units goes on where they began. Everywhere else the engine stays
  /// with the sound that was heard, and the playhead follows.
  Task<> end(EditScope scope, const EditPlan& plan, UnitRange units, bool hasChanged);

 private:
  std::optional<Seconds> placeToGoOn(const EditPlan& plan, UnitRange units) const;

  EditSession& session_;
  TranscriptSnapshot before_;
  bool wasPlaying_ = false;
  Seconds position_{0};
  Subscription taken_, moved_;
};
