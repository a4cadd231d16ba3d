#pragma once

#include "app/state/editing/sound/sound_controller.h"
#include "ui_kit/views/editor/model/clip_starts.h"

class Transport;

/// Sound beside the words: music that was added or separated, units that came from files, and the levels of
/// single words. What is called "live" is heard while a control is dragged and kept by nobody; the same
/// without it follows when the control is let go.
class Clips : public SoundController {
 public:
  Clips(EditSession& session, Transport& transport) : SoundController(session), transport_(transport) {}

  // ---- Music that was added. Times are seconds; `timelineStart` is where the clip begins in the edit.

  Task<EditResult> duplicateBackgroundClip(EditScope scope, QString clipId);
  Task<EditResult> removeBackgroundClip(EditScope scope, QString clipId);
  Task<EditResult> setBackgroundClipTrim(EditScope scope, QString clipId, TimeRange source,
                                         Seconds timelineStart);
  /// Each to its new start, in one step. One that is gone ends it.
  Task<EditResult> repositionBackgroundClips(EditScope scope, ClipStarts timelineStarts);
  void setBackgroundClipGainDbLive(const EditScope& scope, const QString& clipId, Decibels gain);
  Task<EditResult> setBackgroundClipGainDb(EditScope scope, QString clipId, Decibels gain);
  /// Nothing for a clip that is gone.
  Task<std::optional<Decibels>> getBackgroundClipGainDb(EditScope scope, QString clipId);

  // ---- Music that was separated from the speech

  Task<EditResult> removeClip(EditScope scope, QString clipId);
  void setClipGainDbLive(const EditScope& scope, const QString& clipId, Decibels gain);
  Task<EditResult> setClipGainDb(EditScope scope, QString clipId, Decibels gain);
  Task<std::optional<Decibels>> getClipGainDb(EditScope scope, QString clipId);

  // ---- Units that came from files

  /// Puts the unit before the one that stands at `stateIndex`, also one that still waits for its place.
  Task<EditResult> moveImport(EditScope scope, quint64 unitId, quint64 stateIndex);
  Task<EditResult> removeImport(EditScope scope, quint64 unitId);
  Task<EditResult> setChannelGainsForStateIndices(EditScope scope, QString channel, UnitRange units,
                                                  int gainDb);
  Task<std::optional<ChannelConfigInfo>> getChannelGainsForStateIndex(EditScope scope, quint64 stateIndex);

  // ---- Single words

  Task<EditResult> setUnitGainDb(EditScope scope, quint64 stateIndex, Decibels gain);
  void previewUnitGainLive(const EditScope& scope, quint64 stateIndex, Decibels gain);
  Task<> endUnitGainPreview(EditScope scope, quint64 stateIndex);

 private:
  bool isStaged(quint64 unitId) const;
  static void forgetStaged(TranscriptEditState& next, quint64 unitId);
  template <class Call>
  Task<EditResult> changeWords(EditScope scope, bool isPossible, UnitRange units, EditPlan plan, Call call);

  Transport& transport_;
};
