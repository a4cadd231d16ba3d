#pragma once

#include <QGlyphRun>
#include <QTextLayout>
#include <QVarLengthArray>
#include <vector>

#include "ui_kit/views/selectable/layout/inline_span.h"

/// The glyphs of one line on screen. It knows positions, no colours. Offsets count from the line's start.
class ShapedLine {
 public:
  ShapedLine(QString text, const std::vector<InlineSpan>& spans, const QFont& font);

  struct Extent {
    qreal left;
    qreal right;
  };

  qreal xOf(int offset) const { return line_.cursorToX(offset); }
  /// The character under x.
  int characterAt(qreal x) const { return line_.xToCursor(x, QTextLine::CursorOnCharacter); }
  qreal width() const { return line_.naturalTextWidth(); }
  qreal ascent() const { return line_.ascent(); }
  qreal descent() const { return line_.descent(); }

  /// Where a stretch stands. Text of mixed direction may have it in several places.
  QVarLengthArray<Extent, 1> extentsOf(int start, int end) const;

  /// The glyphs of whole words. A ligature inside a word belongs to all of its letters.
  QList<QGlyphRun> glyphs(int start, int end) const;

 private:
  bool mixed_ = false;
  QTextLayout layout_;
  QTextLine line_;
  QList<QGlyphRun> all_;
};
