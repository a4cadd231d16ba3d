#pragma once

#include <QString>
#include <vector>

#include "ui_kit/views/selectable/layout/rendered_text.h"
#include "ui_kit/views/selectable/layout/word_widths.h"

/// Breaks text into lines by adding up the widths of its words; nothing is shaped for it.
class LineBreaks {
 public:
  /// Measures the text of some changes anew.
  void update(const RenderedText& text, const std::vector<RenderedText::Change>& changes, WordWidths& widths);
  /// The room of the span at this character has changed.
  void setSpanWidth(int offset, float width);

  /// Calls line(start, end) for the lines of the characters from `start` to `end`, which is the text's end or
  /// follows a line break.
  template <class Line>
  void breakLines(const QString& text, int start, int end, float width, WordWidths& widths, Line line) const;

 private:
  /// What no line breaks, with the blanks behind it.
  struct Piece {
    int start;
    float width;     // without the blanks
    float overhang;  // ink beyond the last letter; counts at a line's end
    float blanks;
    bool endsLine;
    bool isSpan;
  };

  size_t pieceFrom(int offset) const;
  /// Whether nothing before this piece has a say in how it is measured.
  bool beginsWord(size_t piece) const {
    const Piece* before = piece == 0 ? nullptr : &pieces_[piece - 1];
    return !before || before->isSpan || before->endsLine || before->blanks > 0;
  }
  static void measure(const RenderedText& text, int from, int end, WordWidths& widths,
                      std::vector<Piece>& pieces);
  static std::vector<int> cutWord(const QString& word, float width, const QFont& font, float& last);

  std::vector<Piece> pieces_;
};

template <class Line>
void LineBreaks::breakLines(const QString& text, int start, int end, float width, WordWidths& widths,
                            Line line) const {
  float x = 0;
  int from = start;
  const auto endLine = [&](int to) {
    line(from, to);
    from = to;
    x = 0;
  };
  for (size_t i = pieceFrom(start); i < pieces_.size() && pieces_[i].start < end; ++i) {
    const Piece& piece = pieces_[i];
    if (x > 0 && x + piece.width + piece.overhang > width + 0.01f) endLine(piece.start);
    float last = piece.width;
    if (piece.width > width && !piece.isSpan) {
      // A word wider than the column breaks between its letters.
      const int next = i + 1 < pieces_.size() ? pieces_[i + 1].start : int(text.size());
      for (const int cut :
           cutWord(text.mid(piece.start, next - piece.start).trimmed(), width, widths.font(), last))
        endLine(piece.start + cut);
    }
    x += last + piece.blanks;
    if (piece.endsLine) endLine(i + 1 < pieces_.size() ? pieces_[i + 1].start : int(text.size()));
  }
  if (from < end || from == start) endLine(end);
}
