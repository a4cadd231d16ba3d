#pragma once

#include <map>

#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/sound/sound_controller.h"

/// How loud everything is, and where the speakers sit. What is called "live" is heard while a control is
/// dragged and kept by nobody; the same without it follows when the control is let go.
class Levels : public SoundController {
 public:
  enum class Layer { Music, Speech };

  Levels(EditSession& session, Waveforms& waveforms) : SoundController(session), waveforms_(waveforms) {}

  // ---- The separated noise, from -60 to +6 dB

  Task<EditResult> setBackgroundNoiseGlobalDb(EditScope scope, Decibels gain);
  void setBackgroundNoiseGlobalDbLive(const EditScope& scope, Decibels gain);
  /// Without a gain the range goes back to that of the whole recording.
  Task<EditResult> setBackgroundNoiseRangeDb(EditScope scope, TimeRange range, std::optional<Decibels> gain);
  void setBackgroundNoiseRangeDbLive(const EditScope& scope, TimeRange range, Decibels gain);

  // ---- All music, whether it was separated or added

  Task<EditResult> setBackgroundMusicGlobalDb(EditScope scope, Decibels gain);
  void setBackgroundMusicGlobalDbLive(const EditScope& scope, Decibels gain);

  // ---- A layer in a range of time, from -60 to +6 dB

  Task<EditResult> setRangeDb(EditScope scope, Layer layer, TimeRange range, Decibels gain);
  void setRangeDbLive(const EditScope& scope, Layer layer, TimeRange range, Decibels gain);
  /// Nothing when the range has no level of its own.
  Task<std::optional<Decibels>> getRangeDb(EditScope scope, Layer layer, TimeRange range);

  // ---- Speakers and master. Reading throws what the engine throws.

  /// What the speaker's fader shows.
  Observable<Decibels>& speakerGain(const QString& speakerId) { return speakerGains_[speakerId]; }
  Task<Decibels> getSpeakerGain(EditScope scope, QString speakerId);
  /// Ends auto level: its gains no longer hold.
  Task<EditResult> setSpeakerGain(EditScope scope, QString speakerId, Decibels gain);
  /// The same for auto level itself.
  Task<EditResult> writeSpeakerGain(EditScope scope, QString speakerId, Decibels gain);
  void setSpeakerGainLive(const EditScope& scope, const QString& speakerId, Decibels gain);
  Task<Decibels> getMasterGain(EditScope scope);
  Task<EditResult> setMasterGain(EditScope scope, Decibels gain);

  // ---- Places in the room, in degrees from the middle: -60 to 60 in steps of 15

  Task<bool> canEnableSpatial(EditScope scope);
  Task<EditResult> setSpatialEnabled(EditScope scope, bool enabled);
  Task<int> getSpeakerSpatial(EditScope scope, QString speakerId);
  Task<EditResult> setSpeakerSpatial(EditScope scope, QString speakerId, int angle);
  void setSpeakerSpatialLive(const EditScope& scope, const QString& speakerId, int angle);

 private:
  Task<> playSpeakerGain(EditScope scope, QString speakerId, Decibels gain);
  Task<> showTrueLevels(EditScope scope);

  Waveforms& waveforms_;
  std::map<QString, Observable<Decibels>> speakerGains_;
};
