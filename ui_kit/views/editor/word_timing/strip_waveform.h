#pragma once

#include "core/state/cubit.h"
#include "core/waiting/clock.h"
#include "ui_kit/views/editor/word_timing/timing_strip.h"
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

struct StripWaveformState {
  /// Their times are those of the word's recorded audio.
  WaveformSlots slots;
  bool loading = true;
  bool failed = false;

  bool operator==(const StripWaveformState&) const = default;
};

/// The waveform behind the strip. What was fetched stays in view until the next has come, and slots that the
/// engine was still computing are asked for again when it has more.
class StripWaveform : public Cubit<StripWaveformState> {
 public:
  StripWaveform(std::shared_ptr<FixWordTimingDialogActions> actions, Clock& clock);

  /// Loads a stretch with so many slots a second. False when another one was asked for meanwhile.
  Task<bool> load(TimingSpan stretch, double density);
  /// The next stretch may be one of another recording.
  void forget() { provider_.clear(); }

 private:
  void waveformChanged();
  Task<> reload();

  std::shared_ptr<FixWordTimingDialogActions> actions_;
  Clock& clock_;
  AudioTimelineWaveformProvider provider_{32};
  TimingSpan stretch_;
  double density_ = 0;
  Generation loads_;
  int running_ = 0;
  bool changedMeanwhile_ = false;
  Clock::Timer wait_;
};
