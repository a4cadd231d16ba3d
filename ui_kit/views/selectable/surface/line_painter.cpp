/*
 * Draws a laid-out line in layers: bands at the bottom, then the glyphs in their colours, then
 * notes and labels in their spans, and last the strikes, underlines and dots. Ink ranges are
 * character offsets that the shaped line turns into horizontal extents, while heights are measured
 * from the middle of the line or from the rounded baseline. The text pass relies on its inks being
 * in order, because it fills the gaps between them with the line's own colour.
 */
#include "ui_kit/views/selectable/surface/line_painter.h"

#include <QCache>
#include <QPainterPath>
#include <QStaticText>
#include <algorithm>
#include <cmath>

namespace {

constexpr qreal kBandHeight = 25.6;
constexpr qreal kBandRadius = 4;
constexpr qreal kWideInset = 2;
constexpr qreal kLabelRule = 16;

/// Two beamed notes in line art, in a square of 16 units.
const QPainterPath& musicNote() {
  static const QPainterPath note = [] {
    QPainterPath path;
    path.moveTo(5.667, 11.855);
    path.lineTo(5.667, 5.31);
    path.cubicTo(5.667, 5.034, 5.838, 4.786, 6.096, 4.688);
    path.lineTo(11.763, 2.529);
    path.cubicTo(12.2, 2.362, 12.667, 2.685, 12.667, 3.152);
    path.lineTo(12.667, 10.518);
    path.addEllipse(QPointF(11, 10.517), 1.667, 1.667);
    path.addEllipse(QPointF(4, 11.851), 1.667, 1.667);
    return path;
  }();
  return note;
}

void drawNote(QPainter& painter, const QRectF& room, QRgb color, qreal fontSize) {
  // A font size of 12 gives a note of 18, one of 40 gives 26. The pen is scaled along with the
  // path, so at 18 its width of 0.8 becomes 0.9.
  const qreal size = std::clamp(fontSize, 16.0, 24.0) + 2;
  painter.save();
  painter.translate(room.center() - QPointF(size, size) / 2);
  painter.scale(size / 16, size / 16);
  painter.setPen(QPen(QColor::fromRgba(color), 0.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::NoBrush);
  painter.drawPath(musicNote());
  painter.restore();
}

/// Labels are lengths of silences: few different ones, each on many lines. Shaping them anew would take as
/// long as drawing the line.
void drawLabel(QPainter& painter, const QRectF& room, const QString& label, const QFont& font) {
  static QCache<std::pair<QString, QFont>, QStaticText> labels(200);
  const std::pair key{label, font};
  QStaticText* text = labels.object(key);
  if (!text) {
    text = new QStaticText(label);
    text->setTextFormat(Qt::PlainText);
    // Prepared with the font that the painter gets below; another one would make Qt lay the text
    // out again.
    text->prepare({}, font);
    // The cache owns the text from here on. Each entry costs 1 of 200, so this one is not dropped
    // on insertion and can still be drawn below.
    labels.insert(key, text);
  }
  const QSizeF size = text->size();
  painter.setFont(font);
  painter.drawStaticText(room.center() - QPointF(size.width(), size.height()) / 2, *text);
}

}  // namespace

void paintLine(QPainter& painter, QPointF origin, qreal height, const LineLook& look, const ShapedLine& shape,
               const QFont& labelFont) {
  const QString& text = look.text;
  const qreal middle = origin.y() + height / 2;
  // One ink may cover several separate extents, and each gets its own box, centred on the line and
  // as high as a band.
  const auto forEachBox = [&](const Ink& ink, auto&& draw) {
    for (const auto& [left, right] : shape.extentsOf(ink.start, ink.end))
      draw(QRectF(origin.x() + left, middle - kBandHeight / 2, right - left, kBandHeight));
  };

  painter.setPen(Qt::NoPen);
  for (const Ink& ink : look.inks) {
    if (ink.kind != Ink::Band && ink.kind != Ink::WideBand) continue;
    const qreal inset = ink.kind == Ink::WideBand ? kWideInset : 0;
    painter.setBrush(QColor::fromRgba(ink.color));
    forEachBox(ink, [&](const QRectF& box) {
      if (box.isEmpty()) return;  // A pause whose new length stands on the next line.
      painter.drawRoundedRect(box.adjusted(-inset, 0, inset, 0), kBandRadius, kBandRadius);
    });
  }

  // Glyphs on whole pixels: the same picture at every scroll offset.
  const qreal baseline = std::round(middle + (shape.ascent() - shape.descent()) / 2);
  const QPointF at(origin.x(), baseline - shape.ascent());
  const auto drawGlyphs = [&](int start, int end, float shift = 0) {
    for (const QGlyphRun& run : shape.glyphs(start, end)) painter.drawGlyphRun(at + QPointF(shift, 0), run);
  };
  const auto drawText = [&](int start, int end, QRgb color, float shift = 0) {
    if (start >= end) return;
    painter.setPen(QColor::fromRgba(color));
    // Widens the range to whole words: for 1 to 2 in "abc def" it becomes 0 to 3. Shaping the same
    // letters as their neighbours keeps ligatures whole, and the clip below shows just the part
    // asked for.
    int from = start;
    int to = end;
    while (from > 0 && !text[from].isSpace() && !text[from - 1].isSpace()) --from;
    while (to < text.size() && !text[to - 1].isSpace() && !text[to].isSpace()) ++to;
    if (from == start && to == end) return drawGlyphs(start, end, shift);
    // A colour that ends inside a word may end inside a ligature: the glyphs are cut at the letter's edge.
    forEachBox({start, end, Ink::Text, color}, [&](const QRectF& box) {
      painter.save();
      // The clip is tight at the sides, where the next colour begins, but looser above and below,
      // so that tall and deep strokes are not cut at the band's height.
      painter.setClipRect(box.adjusted(0, -lineOverhang, 0, lineOverhang), Qt::IntersectClip);
      drawGlyphs(from, to);
      painter.restore();
    });
  };
  // `done` is the end of what has been drawn. In a text of 20 characters with inks at 5 to 8 and
  // 12 to 15, the line's colour fills 0 to 5, 8 to 12 and 15 to 20. Inks that touch leave an empty
  // gap, which drawText() skips.
  int done = 0;
  for (const Ink& ink : look.inks) {
    if (ink.kind != Ink::Text) continue;
    drawText(done, ink.start, look.color);
    drawText(ink.start, ink.end, ink.color, ink.shift);
    done = ink.end;
  }
  drawText(done, int(text.size()), look.color);

  for (const SpanLook& span : look.spans) {
    const QRectF room(origin.x() + shape.xOf(span.offset), middle - 9, span.width, 18);
    if (span.kind == InlineSpan::Note) drawNote(painter, room, span.color, labelFont.pixelSize() * 1.6);
    if (span.label.isEmpty()) continue;
    painter.setPen(QColor::fromRgba(span.color));
    // The label takes the upper 14 of the 18 units, which leaves the rule its place 7 below the
    // middle.
    drawLabel(painter, QRectF(room.left(), room.top(), room.width(), 14), span.label, labelFont);
    painter.fillRect(
        QRectF(std::round(room.center().x() - kLabelRule / 2), std::round(middle) + 7, kLabelRule, 1),
        QColor::fromRgba(span.color));
  }

  painter.setPen(Qt::NoPen);
  for (const Ink& ink : look.inks) {
    const QColor color = QColor::fromRgba(ink.color);
    painter.setBrush(color);
    forEachBox(ink, [&](const QRectF& box) {
      if (ink.kind == Ink::Strike) {
        painter.fillRect(QRectF(box.left(), std::round(baseline - shape.ascent() * 0.3), box.width(), 1),
                         color);
      } else if (ink.kind == Ink::Underline) {
        painter.fillRect(QRectF(box.left(), std::round(box.bottom()) + 1, box.width(), 2), color);
      } else if (ink.kind == Ink::Dots && box.width() >= 1.5) {
        // Dots are 1.5 wide and 3.5 apart. A box of 20 has room for 5 more after the first; the
        // six span 19, so half a unit stays free on either side and the first centre lies at 1.25.
        const int more = int((box.width() - 1.5) / 3.5);
        const qreal left = box.left() + (box.width() - (more * 3.5 + 1.5)) / 2 + 0.75;
        for (int i = 0; i <= more; ++i)
          painter.drawEllipse(QPointF(left + i * 3.5, box.bottom() + 2.75), 0.75, 0.75);
      }
    });
  }
}
