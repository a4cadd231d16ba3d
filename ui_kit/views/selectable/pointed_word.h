#pragma once

#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/window/reading_time.h"

/// The word under a pointer that rests. When others come up by themselves and move it away, whoever presses
/// before that can have been seen still means this word.
class PointedWord {
 public:
  PointedWord(TranscriptFlow& flow, Clock& clock) : flow_(flow), reading_(clock) {}

  /// Others are about to come. `point`: where the pointer is in the flow.
  void keep(QPointF point);
  /// The pointer has moved, or the text under it.
  void forget() { unit_.reset(); }
  /// The place in the flow that is meant by a press at `point`.
  QPointF meant(QPointF point);

 private:
  TranscriptFlow& flow_;
  std::optional<UnitId> unit_;
  QPointF grip_;  ///< from the word's corner to the pointer
  ReadingTime reading_;
};
