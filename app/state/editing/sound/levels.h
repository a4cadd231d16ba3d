#pragma once

#include <map>
#include <set>

#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/sound/sound_controller.h"
#include "ui_kit/views/editor/model/level_target.h"

using MusicLevels = QList<MusicLevel>;

/// How loud everything is, and where the speakers sit. What is called "live" is heard while a control is
/// dragged and kept by nobody; the same without it follows when the control is let go. A level is refused
/// while the editor is busy, and when no fader has it: from -60 to +6 dB, of a word to +12, of the master to
/// +24.
class Levels : public SoundController {
 public:
  Levels(EditSession& session, Waveforms& waveforms);

  // ---- The separated noise

  Task<EditResult> setBackgroundNoiseGlobalDb(EditScope scope, Decibels gain);
  void setBackgroundNoiseGlobalDbLive(const EditScope& scope, Decibels gain);
  /// Without a gain the range goes back to that of the whole recording.
  Task<EditResult> setBackgroundNoiseRangeDb(EditScope scope, TimeRange range, std::optional<Decibels> gain);
  void setBackgroundNoiseRangeDbLive(const EditScope& scope, TimeRange range, Decibels gain);

  // ---- All music, whether it was separated or added

  /// Gives all of it one level.
  Task<EditResult> setBackgroundMusicGlobalDb(EditScope scope, Decibels gain);
  /// Makes each clip that much louder.
  Task<EditResult> raiseBackgroundMusic(EditScope scope, Decibels by);
  /// How loud each clip is, to make it so again. Those that are gone by then are left out.
  Task<MusicLevels> getMusicLevels(EditScope scope);
  Task<EditResult> setMusicLevels(EditScope scope, MusicLevels levels);
  void setBackgroundMusicGlobalDbLive(const EditScope& scope, Decibels gain);

  // ---- Speech or music in a range of time

  Task<EditResult> setRangeDb(EditScope scope, VolumeLayer layer, TimeRange range, Decibels gain);
  void setRangeDbLive(const EditScope& scope, VolumeLayer layer, TimeRange range, Decibels gain);
  /// Nothing when the range has no level of its own.
  Task<std::optional<Decibels>> getRangeDb(EditScope scope, VolumeLayer layer, TimeRange range);

  // ---- Speakers and master. Reading throws what the engine throws.

  /// What the speaker's fader shows.
  Observable<Decibels>& speakerGain(const QString& speakerId) { return speakerGains_[speakerId]; }
  Task<Decibels> getSpeakerGain(EditScope scope, QString speakerId);
  /// Ends auto level: the speakers are no longer equally loud.
  Task<EditResult> setSpeakerGain(EditScope scope, QString speakerId, Decibels gain);
  void setSpeakerGainLive(const EditScope& scope, const QString& speakerId, Decibels gain);
  Task<Decibels> getMasterGain(EditScope scope);
  Task<EditResult> setMasterGain(EditScope scope, Decibels gain);

  // ---- Places in the room, in degrees from the middle: -60 to 60 in steps of 15

  Task<bool> canEnableSpatial(EditScope scope);
  Task<EditResult> setSpatialEnabled(EditScope scope, bool enabled);
  Task<int> getSpeakerSpatial(EditScope scope, QString speakerId);
  Task<EditResult> setSpeakerSpatial(EditScope scope, QString speakerId, int angle);
  void setSpeakerSpatialLive(const EditScope& scope, const QString& speakerId, int angle);
  /// Where the radar shows the speaker.
  Observable<int>& speakerAngle(const QString& speakerId) { return speakerAngles_[speakerId]; }
  /// For every step of a drag: heard at once, and kept once the speaker has sat there for 350 ms.
  void moveSpeaker(const EditScope& scope, const QString& speakerId, int angle);
  /// Keeps at once where speakers were moved last.
  Task<> keepPlaces(EditScope scope);

 private:
  struct Move {
    int angle = 0;
    Clock::Timer rest;
  };
  Task<> keepPlace(EditScope scope, QString speakerId, int angle);
  Task<> putSpeakerBack(EditScope scope, QString speakerId);
  template <class Call>
  Task<EditResult> changeMusic(EditScope scope, bool isPossible, Call call);
  template <class Call>
  Task<EditResult> changeRange(EditScope scope, bool isPossible, TimeRange range, EditPlan plan, Call call);

  Waveforms& waveforms_;
  std::map<QString, Observable<Decibels>> speakerGains_;
  std::map<QString, Observable<int>> speakerAngles_;
  std::map<QString, Move> moves_;
  /// Heard elsewhere than where they are kept.
  std::set<QString> heardElsewhere_;
  Subscription closing_;
};
