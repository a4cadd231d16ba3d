#pragma once

#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/window/reading_time.h"

/// Where the words in sight stood before others came up by themselves. A hand that rested then, and presses
/// before that can have been seen, means what stood there.
class SeenWords {
 public:
  SeenWords(TranscriptFlow& flow, Clock& clock) : flow_(flow), reading_(clock) {}

  /// Others are about to come. `hand`: where the pointer is in the view, which is so high; `view`: where the
  /// view is in the flow.
  void keep(QPointF hand, QPointF view, double height);
  /// The pointer is there now. It rests while it only trembles.
  void follow(QPointF hand);
  void forget() { words_.clear(); }
  /// It presses, and lets go. The end of a drag and the second press of a double click mean what stood there,
  /// too.
  void press();
  void release() { reading_.setAimedAt(false); }
  /// The place in the flow that the hand means. `view`: where the view is there now.
  QPointF meant(QPointF hand, QPointF view);

 private:
  struct Word {
    UnitId unit;
    QRectF place;  ///< in the flow as it was
  };

  TranscriptFlow& flow_;
  std::vector<Word> words_;
  QPointF hand_, view_;
  ReadingTime reading_;
};
