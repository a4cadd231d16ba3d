#pragma once

#include "app/services/editor/editor_playback_service.h"
#include "app/state/editing/edit_controller.h"
#include "core/waiting/generation.h"

/// Plays, stops and seeks. As long as the state says that something plays, it also says where:
/// `EditSession::playhead()`. The editor's player plays through the engine itself and only reports.
class Transport : public EditController {
 public:
  explicit Transport(EditSession& session);
  ~Transport() { QObject::disconnect(playing_); }

  /// Playing is refused while the editor is busy. Playing at the end begins again at the start; stopping goes
  /// back there.
  Task<EditResult> setPlayback(EditScope scope, PlaybackAction action);
  /// Of a composition that is only listened to: also while its audio is still analysed.
  Task<EditResult> playFromStart(EditScope scope);
  /// 0.5 to 2.
  Task<EditResult> setPlaybackSpeed(EditScope scope, double speed);
  // For whoever needs silence, whatever is being played. They throw what the engine throws.
  /// Goes back to the beginning.
  Task<> stopPlayback(EditScope scope);
  Task<> pausePlayback(EditScope scope);
  /// For whoever listens next, also while the editor that was left is still busy.
  Task<> playAtNormalSpeed(EditScope scope);
  /// Within an edit after which playback doesn't go on. Never throws.
  Task<> pauseForEdit(EditScope scope);

  Task<> seekToTime(EditScope scope, Seconds time);
  /// For every step of a drag: the engine gets the newest place as soon as it has reached the one before.
  void scrubToTime(EditScope scope, Seconds time);

  // ---- Reports of the editor's player

  void updatePlayingState(bool isPlaying);
  /// It said that nothing plays, for whatever reason.
  EventStream<>& silenced() { return silenced_; }
  /// Without a unit, the one at that time.
  void updatePosition(Seconds position, bool isSeek = false, std::optional<quint64> stateIndex = {});

 private:
  Task<EditResult> control(EditScope scope, PlaybackAction action);
  Task<> halt(EditScope scope, PlaybackAction action);
  Task<> look(EditScope scope);
  Task<> scrub(EditScope scope);
  void follow();
  void show(const PlaybackSnapshot& playback, bool isSeek);
  void setPlaying(bool isPlaying);

  Clock::Timer following_;
  /// What was read before the playhead was moved no longer says where it is.
  Generation moves_;
  std::optional<Seconds> scrubTarget_;
  bool isScrubbing_ = false;
  EventStream<> silenced_;
  Subscription closing_;
  QMetaObject::Connection playing_;
};
