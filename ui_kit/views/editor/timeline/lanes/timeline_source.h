#pragma once

#include <QPointer>

#include "ui_kit/views/editor/model/timeline_delegate.h"
#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

/// A sound on the timeline that has a waveform of its own.
struct TimelineSound {
  enum Kind { Recording, SeparatedMusic, Noise, BackgroundMusic };
  Kind kind = Recording;
  /// Of the clip.
  QString id = {};

  bool operator==(const TimelineSound&) const = default;
};

/// Where the timeline's clips and waveforms come from. A delegate that is a source itself stands in for the
/// engine.
class TimelineSource {
 public:
  virtual ~TimelineSource() = default;

  /// `previous` holds what was read before, for what can't be read now.
  virtual Task<TimelineClips> loadClips(TimelineClips previous) = 0;
  /// Whether there is a project to ask.
  virtual bool isOpen() const = 0;
  /// One sample for each of `bucketCount` parts of the window.
  virtual Task<std::vector<TimelineWaveformSample>> loadWaveform(TimelineSound sound, TimeRange window,
                                                                 int bucketCount) = 0;
};

/// The project that is open in the engine.
class EngineTimelineSource : public TimelineSource {
 public:
  explicit EngineTimelineSource(TimelineDelegate* delegate) : delegate_(delegate) {}

  Task<TimelineClips> loadClips(TimelineClips previous) override;
  bool isOpen() const override { return delegate_ && delegate_->engine(); }
  Task<std::vector<TimelineWaveformSample>> loadWaveform(TimelineSound sound, TimeRange window,
                                                         int bucketCount) override;

 private:
  QPointer<TimelineDelegate> delegate_;
};

/// The recording's waveform in the engine, as a waveform provider asks for it.
WaveformResolver createWaveformResolver(OrvoEditorHandle engine);
