#pragma once

#include <QHash>
#include <QString>
#include <optional>
#include <vector>

#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/selectable/layout/inline_span.h"

/// The characters of the whole transcript as they stand on screen, and the place of each word among them.
/// Segments are divided by a line break. Changes write only their own words anew.
///
/// What is inserted has a blank of its own on each side, and music begins with a note.
class RenderedText {
 public:
  /// How much room things in the text take. The view answers for a unit; nothing: it shows nothing there.
  struct Widths {
    std::function<float(const TranscriptWord&)> pause;
    float note = 0;
    QHash<UnitId, float> markers;
  };
  /// The words that a field stands for.
  struct Field {
    WordRange words;
    float width = 0;
  };
  /// The room that a word takes up, and the word itself in it.
  struct Place {
    int from = 0;
    int start = 0;
    int end = 0;
  };
  /// The characters from `start` to `oldEnd` are now those up to `newEnd`. As with words, each of several
  /// counts as if those before it had happened.
  struct Change {
    int start = 0;
    int oldEnd = 0;
    int newEnd = 0;
  };

  std::vector<Change> update(const ShownTranscript& transcript,
                             const ShownTranscript::Differences& differences, const Widths& widths,
                             const Field& field);

  const QString& text() const { return text_; }
  const std::vector<InlineSpan>& spans() const { return spans_; }
  void setSpanWidth(size_t span, float width) { spans_[span].width = width; }

  int wordCount() const { return int(places_.size()); }
  const Place& place(int word) const { return places_[word]; }
  /// Where the room behind a word ends.
  int roomEnd(int word) const { return word + 1 < wordCount() ? places_[word + 1].from : int(text_.size()); }
  /// The word at a character. The blank or the line break between two words is the earlier one's.
  int wordAt(int offset) const;
  /// The first span at or behind a character.
  size_t spanFrom(int offset) const;

 private:
  QString text_;
  std::vector<Place> places_;
  std::vector<InlineSpan> spans_;
};
