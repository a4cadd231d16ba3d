#pragma once

#include "app/services/telemetry/telemetry_service.h"
#include "app/state/editing/text/word_timing.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/fix_word_timing_dialog_actions.h"

/// One word of the open recording, as the dialog that adjusts its timing and volume sees it.
class PageWordTiming : public FixWordTimingDialogActions,
                       public std::enable_shared_from_this<PageWordTiming> {
  Q_OBJECT

 public:
  PageWordTiming(std::shared_ptr<TranscriptEditCubit> editing, TelemetryService& telemetry);

  /// Reads the word, and lets the user adjust it.
  static Task<> open(std::shared_ptr<PageWordTiming> dialog, quint64 stateIndex);

  /// False, and still the word before, when this one can't be read.
  Task<bool> load(quint64 stateIndex);
  FixTimingWord word() const override;
  Task<WireList<ApiWaveformBucket>> fetchWaveform(TimeRange range, int bucketCount) override;

  Task<> previewRange(Milliseconds start, Milliseconds end) override;
  Task<std::optional<Milliseconds>> previewInContext() override;
  Task<> stopPreview() override;
  void previewGain(Decibels gain) override;
  void endGainPreview() override;

  bool hasPrevious() const override { return shown_.prevStateIndex.has_value(); }
  bool hasNext() const override { return shown_.nextStateIndex.has_value(); }
  Task<> stepPrevious() override { return step(shown_.prevStateIndex); }
  Task<> stepNext() override { return step(shown_.nextStateIndex); }
  Task<EditResult> apply(FixWordTimingResult result) override;

 private:
  Task<> step(std::optional<quint64> stateIndex);
  Task<> endPreviews();
  quint64 index() const;
  quint64 heardWith(const std::optional<FixWordTimingNeighbor>& neighbor) const;
  TelemetryService::Word told() const;

  std::shared_ptr<TranscriptEditCubit> editing_;
  TelemetryService& telemetry_;
  FixWordTimingSnapshot shown_;
  bool isStepping_ = false;
  Subscription waveforms_;
};
