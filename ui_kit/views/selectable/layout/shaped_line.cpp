#include "ui_kit/views/selectable/layout/shaped_line.h"

#include <QFontMetricsF>
#include <algorithm>

ShapedLine::ShapedLine(QString text, const std::vector<InlineSpan>& spans, const QFont& font) {
  const int size = int(text.size());
  text.replace('\n', ' ');
  // QTextLayout has no inline objects: a no-break space with letter spacing is exactly as wide as asked.
  const qreal blank = spans.empty() ? 0 : QFontMetricsF(font).horizontalAdvance(QChar::Nbsp);
  QList<QTextLayout::FormatRange> formats;
  for (const auto& span : spans) {
    text[span.offset] = QChar::Nbsp;
    QTextCharFormat format;
    format.setFontLetterSpacingType(QFont::AbsoluteSpacing);
    format.setFontLetterSpacing(span.width - blank);
    formats.push_back({span.offset, 1, format});
  }
  mixed_ = std::any_of(text.cbegin(), text.cend(),
                       [](QChar c) { return c.direction() == QChar::DirR || c.direction() == QChar::DirAL; });
  layout_.setText(text);
  layout_.setFont(font);
  layout_.setFormats(formats);
  layout_.setCacheEnabled(true);
  QTextOption option;
  // Left to itself, a line that begins with Hebrew would turn around inside an English paragraph.
  option.setTextDirection(Qt::LeftToRight);
  option.setWrapMode(QTextOption::NoWrap);
  option.setFlags(QTextOption::IncludeTrailingSpaces);
  layout_.setTextOption(option);
  layout_.beginLayout();
  line_ = layout_.createLine();
  line_.setLineWidth(1e6);
  layout_.endLayout();
  all_ = line_.glyphRuns(0, size);
}

QVarLengthArray<ShapedLine::Extent, 1> ShapedLine::extentsOf(int start, int end) const {
  if (!mixed_) return {{xOf(start), xOf(end)}};
  // At a change of direction cursorToX() answers for the neighbour: the glyphs themselves know.
  QVarLengthArray<Extent, 1> extents;
  for (const QGlyphRun& run : line_.glyphRuns(start, end - start)) {
    const QRectF box = run.boundingRect();
    extents.append({box.left(), box.right()});
  }
  return extents;
}

QList<QGlyphRun> ShapedLine::glyphs(int start, int end) const {
  if (start == 0 && end >= line_.textLength()) return all_;
  return line_.glyphRuns(start, end - start);
}
