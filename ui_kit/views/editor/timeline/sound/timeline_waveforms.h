#pragma once

#include <deque>
#include <unordered_map>

#include "core/state/cubit.h"
#include "core/waiting/debounce.h"
#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

/// The waveforms in view: that of the recording and one for each clip. They are asked for when another part
/// of the timeline, another zoom or another sound shows, and again when more has been computed while some are
/// incomplete. What was there stays until the new has come.
class TimelineWaveforms : public CubitBase {
  Q_OBJECT

 public:
  TimelineWaveforms(TimelineDelegate* delegate, std::shared_ptr<TimelineSource> source, Clock& clock);
  void close() override;

  /// This is in view now.
  void show(const TimelineGeometry& geometry, const std::vector<const ClipPiece*>& clips);
  /// An edit: all sound may be another one.
  void soundChanged();

  const WaveformSlots& recording() const { return recording_.slots; }
  /// The recording has a waveform, but none of it is here yet.
  bool isRecordingAwaited() const { return recording_.slots.isEmpty() && source_->isOpen(); }
  /// The waveform of a clip, and by how much its slots are to be moved: the clip may have moved since.
  struct ClipWaveform {
    WaveformSlots slots;
    Seconds shift{0};
  };
  ClipWaveform clip(const ClipPiece& piece) const;
  /// Whether a part of some clip's waveform is still computed.
  bool isAnyClipPending() const { return pendingClips_ > 0; }

 Q_SIGNALS:
  void recordingChanged();
  void clipsChanged();

 private:
  /// One waveform, and what was asked for it last.
  struct Line {
    explicit Line(int maxTiles) : tiles(maxTiles) {}

    AudioTimelineWaveformProvider tiles;
    TimeRange asked, askedSource;
    double density = 0;
    WaveformSlots slots;
    TimeRange source;  // Where the sound lay when the slots were asked for.
    bool isComplete = false, isPending = false;

    void ask(TimeRange window, double atDensity, TimeRange of = {}) {
      asked = window;
      density = atDensity;
      askedSource = of;
    }
    bool covers(TimeRange window, double atDensity, TimeRange of = {}) const {
      return density == atDensity && askedSource == of && asked.start <= window.start &&
             asked.end >= window.end;
    }
    void forget() { density = 0; }
  };
  struct Wanted {
    TimelineSound sound;
    TimeRange clip;
    TimeRange window = {};
  };

  void askForRecording();
  Task<> loadRecording();
  void askForClips();
  Task<> loadClips();
  void hearAgain();
  void moreComputed();
  void askForIncomplete();
  WaveformResolver resolverOf(TimelineSound sound) const;

  std::shared_ptr<TimelineSource> source_;
  Clock& clock_;
  TimelineGeometry geometry_;

  Line recording_{128};
  bool recordingWanted_ = false, recordingLoads_ = false, recordingStale_ = false;

  std::unordered_map<QString, std::unique_ptr<Line>> clipLines_;
  std::deque<Wanted> clipsWanted_;
  std::vector<Wanted> clipsInView_;
  bool clipsLoad_ = false;
  int pendingClips_ = 0;

  Throttle<int> gainChanges_;
  Clock::Timer poll_;
};
