/*
 * Holds one word of the transcript for the word-timing dialog and passes the dialog's wishes on to
 * the engine. Loading must finish before the word is read, since it is empty until then. Loading,
 * stepping and applying are tasks to be waited for, while trying a level is launched and not
 * waited for.
 */
#pragma once

#include "bridge/handles/orvo_editor_handle.h"
#include "bridge/transcript/transcript_snapshot.h"
#include "ui_kit/views/editor/model/fix_word_timing_dialog_actions.h"

/// One word of the real engine, as the word-timing dialog adjusts it.
class GalleryWordTiming : public FixWordTimingDialogActions {
  Q_OBJECT

 public:
  GalleryWordTiming(OrvoEditorHandle engine, TranscriptSnapshot transcript, quint32 word)
      : engine_(std::move(engine)), transcript_(std::move(transcript)), index_(word) {}

  /// Reads the word. Before the dialog opens.
  Task<> load();

  FixTimingWord word() const override { return word_; }
  Task<WireList<ApiWaveformBucket>> fetchWaveform(TimeRange range, int bucketCount) override {
    return engine_.getSourceWaveformForUnit(index_, range.start.count(), range.end.count(), bucketCount);
  }
  Task<> previewRange(Milliseconds start, Milliseconds end) override;
  Task<std::optional<Milliseconds>> previewInContext() override;
  Task<> stopPreview() override;
  // The level is only tried here, through the live call; apply() sets it through setUnitGainDb.
  void previewGain(Decibels gain) override {
    launch(engine_.setUnitGainDbLive(index_, gain.value), "trying a level");
  }
  void endGainPreview() override { launch(engine_.clearUnitGainPreview(index_), "trying a level"); }

  bool hasPrevious() const override { return wordBeside(-1).has_value(); }
  bool hasNext() const override { return wordBeside(1).has_value(); }
  Task<> stepPrevious() override { return step(-1); }
  Task<> stepNext() override { return step(1); }
  Task<EditResult> apply(FixWordTimingResult result) override;

 private:
  // The nearest word on that side, -1 or 1, passing over silences and words pending deletion;
  // empty at the end of the transcript.
  std::optional<quint32> wordBeside(int direction) const;
  Task<> step(int direction);

  OrvoEditorHandle engine_;
  TranscriptSnapshot transcript_;
  // A place in transcript_, not in a later state of the engine.
  quint32 index_;
  FixTimingWord word_;
};
