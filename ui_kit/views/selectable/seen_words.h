#pragma once

#include <list>

#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/window/reading_time.h"

/// Where the words in sight stood before they moved. A press means what stood there as long as nobody can
/// have seen that others have come, and stopped the hand.
class SeenWords {
 public:
  SeenWords(TranscriptFlow& flow, Clock& clock) : flow_(flow), clock_(clock) {}

  /// They are about to move. `view`: where the view is in the flow, which is so high. `isAskedFor`: by an
  /// edit of one's own. Who presses on what that has brought means it.
  void keep(QPointF view, double height, bool isAskedFor);
  void forget() { layouts_.clear(); }
  /// Forgets where they stood too long ago. A drag and a double click go on with what stood there when they
  /// began.
  void forgetOld();
  /// The place in the flow that the pressing hand means: another one than it points at where the word has
  /// moved. `view`: where the view is there now.
  QPointF meant(QPointF hand, QPointF view);

 private:
  struct Word {
    UnitId unit;
    QRectF place;  ///< in the flow as it was
  };
  struct Layout {
    Layout(Clock& clock, const ShownTranscript& words, bool isAskedFor)
        : transcript(words), reading(clock), isAskedFor(isAskedFor) {
      reading.begin(isAskedFor);
    }

    ShownTranscript transcript;
    ReadingTime reading;  ///< what came after it
    bool isAskedFor;
    QPointF view;
    std::vector<Word> words;
  };

  std::optional<QPointF> meantIn(const Layout& layout, QPointF hand, QPointF there, UnitId now);

  TranscriptFlow& flow_;
  Clock& clock_;
  std::list<Layout> layouts_;  ///< the oldest first
};
