/*
 * Lays out coloured pieces of text as one QTextLayout and paints rounded marks behind some of
 * them. The constructor joins the pieces, notes formats and marks as ranges of the joined text,
 * then shortens it until it fits. wrap() sets the lines at a fixed distance, and draw() and
 * height() count with the same distance, so that text, marks and height agree.
 */
#include "ui_kit/views/marked_lines.h"

#include <QPainter>
#include <cmath>

namespace {
const QColor markFill(0xF0, 0xCE, 0x0E), markText(0x12, 0x12, 0x12);
}

MarkedLines::MarkedLines(const QList<Piece>& pieces, const TextStyle& look, int mostLines, double width)
    : look_(look), mostLines_(mostLines) {
  QString all, said;
  QList<QTextLayout::FormatRange> formats;
  for (const Piece& piece : pieces) {
    QTextCharFormat format;
    format.setForeground(piece.color);
    if (piece.isBold) format.setFontWeight(QFont::DemiBold);
    const int start = int(all.size()), length = int(piece.text.size());
    if (piece.isMarked) marks_.append({start, length});
    // Letters join within a format only, so a mark gets its colour when it is drawn.
    if (!formats.isEmpty() && formats.last().format == format)
      formats.last().length += length;
    else
      formats.append({start, length, format});
    all += piece.text;
    if (!piece.isBold) said += piece.text;
  }
  QFont font = look.font;
  font.setHintingPreference(QFont::PreferNoHinting);  // As all texts of the views.
  text_.setFont(font);
  QTextOption option(Qt::AlignLeft);
  // A foreign name before it doesn't turn a sentence around.
  option.setTextDirection(said.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
  // A single line may break inside a word. With word wrap it would end at the last whole word and
  // leave room unused.
  option.setWrapMode(mostLines == 1 ? QTextOption::WrapAnywhere : QTextOption::WordWrap);
  text_.setTextOption(option);
  text_.setFormats(formats);
  text_.setText(all);
  // The ellipsis needs room too, so each round measures again. If 10 of 30 characters fit, 9 and
  // the ellipsis are tried; if 9 of those 10 fit, 8 and the ellipsis follow.
  for (int shown = wrap(width); shown < all.size() && shown > 0;) {
    all = all.left(text_.previousCursorPosition(shown)).trimmed() + u'…';  // Of whole letters.
    text_.setText(all);
    shown = wrap(width);
  }
}

int MarkedLines::wrap(double width) {
  int end = 0;
  text_.beginLayout();
  for (int i = 0; i < mostLines_; i++) {
    QTextLine line = text_.createLine();
    if (!line.isValid()) break;
    line.setLineWidth(std::max(1., width));
    line.setPosition({0, i * look_.lineHeight + look_.glyphShift});
    end = line.textStart() + line.textLength();
  }
  text_.endLayout();
  return end;
}

double MarkedLines::width() const {
  double width = 0;
  for (int i = 0; i < text_.lineCount(); i++) width = std::max(width, text_.lineAt(i).naturalTextWidth());
  return width;
}

void MarkedLines::draw(QPainter& painter) const {
  painter.setPen(Qt::NoPen);
  painter.setBrush(markFill);
  for (const auto& [start, length] : marks_)
    for (int i = 0; i < text_.lineCount(); i++) {
      const QTextLine line = text_.lineAt(i);
      // A mark across lines gets a box on each. Start 8 and length 6 over lines of 10 give 8 to 10
      // and 10 to 14. What the ellipsis cut off leaves from >= to.
      const int from = std::max(start, line.textStart());
      const int to = std::min(start + length, line.textStart() + line.textLength());
      if (from >= to) continue;
      const auto [left, right] = std::minmax(line.cursorToX(from), line.cursorToX(to));
      painter.drawRoundedRect(QRectF(left - 1, i * look_.lineHeight, right - left + 2, look_.lineHeight), 4,
                              4);
    }
  QList<QTextLayout::FormatRange> marked;
  QTextCharFormat dark;
  dark.setForeground(markText);
  for (const auto& [start, length] : marks_) marked.append({start, length, dark});
  text_.draw(&painter, {}, marked);
}
