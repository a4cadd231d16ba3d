#pragma once

#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/window/reading_time.h"

/// The word under a pointer that rests. When others come up by themselves and move it away, whoever presses
/// before that can have been seen still means this word.
class PointedWord {
 public:
  PointedWord(TranscriptFlow& flow, Clock& clock) : flow_(flow), reading_(clock) {}

  /// Others are about to come. `place`: where the pointer is in the view; `point`: and in the flow.
  void keep(QPointF place, QPointF point);
  /// The pointer is there now. It rests while it only trembles.
  void follow(QPointF place);
  void forget() { unit_.reset(); }
  /// The place in the flow that is meant by a press at `point`.
  QPointF meant(QPointF point);

 private:
  TranscriptFlow& flow_;
  std::optional<UnitId> unit_;
  QPointF place_;
  QPointF grip_;  ///< from the word's corner to the pointer
  ReadingTime reading_;
};
