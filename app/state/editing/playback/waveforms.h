#pragma once

#include "app/state/editing/edit_controller.h"

/// What views need to draw waveforms.
class Waveforms : public EditController {
 public:
  explicit Waveforms(EditSession& session) : EditController(session) {}

  /// Another value: ask for all waveforms again.
  Observable<int>& refetch() { return refetch_; }
  void bumpRefetch() { refetch_.set(refetch_.value() + 1); }

  /// Gives the engine the account's waveforms.
  Task<> resumeWaveforms(EditScope scope);
  /// Drops what the engine still works on.
  Task<> cancelWaveforms(EditScope scope);
  /// Of the sound that a unit was taken from. The times are seconds there.
  Task<WireList<ApiWaveformBucket>> loadSourceWaveformForUnit(EditScope scope, quint64 stateIndex,
                                                              TimeRange time, quint32 bucketCount);

 private:
  Observable<int> refetch_;
};
