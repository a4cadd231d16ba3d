/*
 * Plays the part of the application for the word timing dialog, over a list of words and an index
 * into it. Stepping moves the index and announces the new word; the other requests are noted, and
 * those with an answer get a prepared one.
 */
#pragma once

#include "ui_kit/views/editor/model/fix_word_timing_dialog_actions.h"
#include "ui_kit/views/editor/model/testing/call_log.h"

/// Offers a row of words and notes what is asked for: "previewRange 100-400".
class FakeFixWordTimingDialogActions : public FixWordTimingDialogActions {
 public:
  CallLog log;
  // Starts with one word so that word() has something to return. Keep the list non-empty and at
  // below its size, since the access isn't checked.
  std::vector<FixTimingWord> words{1};
  size_t at = 0;
  WireList<ApiWaveformBucket> waveform;
  std::optional<Milliseconds> contextLength;

  FixTimingWord word() const override { return words[at]; }
  Task<WireList<ApiWaveformBucket>> fetchWaveform(TimeRange range, int bucketCount) override {
    // The same buckets come back whatever range or count is asked for; both appear in the log.
    return log.answer(waveform, "fetchWaveform", range, bucketCount);
  }
  Task<> previewRange(Milliseconds start, Milliseconds end) override {
    log.add("previewRange", start, end);
    co_return;
  }
  Task<std::optional<Milliseconds>> previewInContext() override {
    return log.answer(contextLength, "previewInContext");
  }
  Task<> stopPreview() override {
    log.add("stopPreview");
    co_return;
  }
  void previewGain(Decibels gain) override { log.add("previewGain", gain.value); }
  void endGainPreview() override { log.add("endGainPreview"); }

  bool hasPrevious() const override { return at > 0; }
  // Adding on the left avoids size() - 1, which would wrap to a huge number for an empty list.
  bool hasNext() const override { return at + 1 < words.size(); }
  // Call this only when hasPrevious() is true: at is unsigned, so 0 - 1 would wrap. stepNext needs
  // hasNext() in the same way.
  Task<> stepPrevious() override { return step(at - 1); }
  Task<> stepNext() override { return step(at + 1); }
  Task<EditResult> apply(FixWordTimingResult result) override {
    // Start, end and gain are noted as three separate values, and the word itself keeps its old
    // timing.
    return log.answer(log.result, "apply", result.start, result.end, result.gain.value);
  }

 private:
  Task<> step(size_t to) {
    // The index moves before the signal, so a listener that calls word() gets the new word. Steps
    // aren't logged; a test sees them in at.
    at = to;
    Q_EMIT wordChanged();
    co_return;
  }
};
