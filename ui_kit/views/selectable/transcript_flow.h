#pragma once

#include <QPointF>
#include <QRectF>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/selectable/layout/line_breaks.h"
#include "ui_kit/views/selectable/layout/rendered_text.h"
#include "ui_kit/views/selectable/layout/shaped_line.h"

/// Where everything in the transcript stands. All heights are exact at any time, for the whole transcript;
/// only lines that somebody looks at are shaped. Words are told by their place in the shown transcript,
/// points and rectangles count from the top left corner of the text column, whatever is scrolled.
class TranscriptFlow {
 public:
  /// What one segment is made of, from top to bottom: its head, its text, and a gap.
  struct Style {
    QFont font;
    QFont labelFont;  ///< For the length of a pause.
    qreal lineHeight = 28.8;
    qreal blankHeight = 16;  ///< The empty line between two paragraphs of one speaker.
    qreal headHeight = 34;
    qreal gap = 40;
    qreal importHeight = 48;  ///< A segment of imported sound, in place of head and text.
    bool operator==(const Style&) const = default;
  };

  explicit TranscriptFlow(Style style);
  /// Lays out some more of a long text, for a few milliseconds. False: all of it is done. ...
  bool prepareMore(const ShownTranscript& transcript);
  /// ... Then another flow that gets this text as its first one needn't do it again.
  void setPrepared(std::shared_ptr<TranscriptFlow> flow) { prepared_ = std::move(flow); }

  // Changes. Each costs what it changes, and is complete when it returns.

  const ShownTranscript& transcript() const { return transcript_; }
  /// Answers which words differ. A field goes when its own words do.
  ShownTranscript::Differences setTranscript(const ShownTranscript& transcript);
  void setWidth(qreal width);
  void setStyle(Style style);
  /// Room for views beside words, in pixels; a pause gives way to its own. 0 hides a pause.
  void setMarkers(QHash<UnitId, float> widths);
  /// Lets a field stand in place of words. An empty range brings the words back.
  void setField(WordRange words, qreal width);
  WordRange field() const { return field_.words; }
  /// Where it stands afterwards. Nothing when its words are others then.
  std::optional<WordRange> fieldAfter(const ShownTranscript::Differences& differences) const;

  const Style& style() const { return style_; }
  qreal width() const { return width_; }
  qreal height() const { return height_; }

  // Segments

  struct SegmentPlace {
    qreal top = 0;      ///< of its head
    qreal textTop = 0;  ///< of its first line
    qreal bottom = 0;   ///< of its last line; the gap follows
  };
  const SegmentPlace& segment(int index) const { return segments_[index]; }
  /// The segment at a height, its gap included. The nearest one above and below the text.
  int segmentAt(qreal y) const;

  // Words at a place. There is none in an empty transcript.

  /// The word under a point, or beside it by no more than half a line's height. Words that are to be deleted
  /// count as not there.
  std::optional<int> wordAt(QPointF point);
  /// The word that is nearest to a point, however far it is. Beside one that is to be deleted that is the one
  /// on the point's side, or on the side of `from`, where a drag comes from.
  std::optional<int> nearestWord(QPointF point, std::optional<int> from = {});
  /// The word of a pending or an applied edit under a point, also one that is to be deleted.
  std::optional<int> editedWordAt(QPointF point);
  /// The first word whose line begins at this height or below it.
  std::optional<int> firstWordBelow(qreal y) const;

  /// The gap between two words, for something that is dropped there.
  struct Gap {
    int before = 0;  ///< The word behind the gap; the number of words at the very end.
    QPointF caret;   ///< Its middle.
    qreal lineHeight = 0;
  };
  std::optional<Gap> gapAt(QPointF point);

  // Places of words

  /// The line that holds a word's beginning, without shaping it.
  qreal lineTop(int word) const;
  /// A word, on its first line and on its last.
  QRectF wordRect(int word);
  QRectF lastRect(int word);
  /// Boxes of full line height, one for each line between `top` and `bottom` that the words touch.
  std::vector<QRectF> boxes(WordRange words, qreal top, qreal bottom);
  /// The field, or the view beside a word.
  QRectF spanRect(int word, InlineSpan::Kind kind);

  // Characters, for screen readers and painting

  const RenderedText& rendered() const { return rendered_; }
  int characterAt(QPointF point);
  QRectF characterRect(int offset);

  struct Line {
    qreal top;
    int start;  ///< Its first character.
  };
  const std::vector<Line>& lines() const { return lines_; }
  int lineEnd(int line) const;
  int lineOf(int offset) const;
  /// The line at a height, or the nearest one.
  int lineAt(qreal y) const;
  std::vector<InlineSpan> spansOf(int line) const;
  std::shared_ptr<const ShapedLine> shaped(int line);

 private:
  void takeOver(TranscriptFlow& prepared);
  /// The lines have to be broken afterwards.
  void renderAgain(const ShownTranscript::Differences& differences);
  /// Adds the pauses that look different because of these differences.
  ShownTranscript::Differences withPauses(ShownTranscript::Differences differences,
                                          const ShownTranscript& older) const;
  void rewrite(ShownTranscript::Difference difference);
  void breakLines();
  float pauseWidth(const TranscriptWord& word);
  QRectF rectOnLine(int word, int offset);

  Style style_;
  std::shared_ptr<WordWidths> widths_;
  ShownTranscript transcript_;
  RenderedText rendered_;
  RenderedText::Widths spanWidths_;
  RenderedText::Field field_;
  LineBreaks breaks_;
  std::shared_ptr<TranscriptFlow> prepared_;
  qreal width_ = 700;
  qreal height_ = 0;
  std::vector<Line> lines_;
  std::vector<SegmentPlace> segments_;
  std::unordered_map<QString, std::shared_ptr<const ShapedLine>> shapes_;
  std::unordered_map<QString, float> labelWidths_;
};
