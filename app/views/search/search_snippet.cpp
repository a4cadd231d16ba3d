#include "app/views/search/search_snippet.h"

#include <QRegularExpression>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"

namespace {

constexpr int mostLines = 2;
constexpr QChar hitBegins(0x3010), hitEnds(0x3011);  // 【 and 】
const QColor hitFill(0xF0, 0xCE, 0x0E), hitText(0x12, 0x12, 0x12);

const TextStyle& look() { return TextStyles::instance().bodyRegularS; }

/// The pieces' text in lines of this width, without those behind the last that is shown.
struct Laid {
  QTextLayout text;
  QList<QPair<int, int>> hits;  ///< First letter and length.

  Laid(const QList<SearchSnippet::Piece>& pieces, double width) {
    QString all;
    QList<QTextLayout::FormatRange> formats;
    for (const auto& piece : pieces) {
      QTextCharFormat format;
      format.setForeground(piece.kind == SearchSnippet::Piece::Hit       ? hitText
                           : piece.kind == SearchSnippet::Piece::Speaker ? Theme::instance().textPrimary()
                                                                         : Theme::instance().textSecondary());
      if (piece.kind == SearchSnippet::Piece::Speaker) format.setFontWeight(QFont::DemiBold);
      if (piece.kind == SearchSnippet::Piece::Hit) hits.append({int(all.size()), int(piece.text.size())});
      formats.append({int(all.size()), int(piece.text.size()), format});
      all += piece.text;
    }
    text.setFont(look().font);
    text.setFormats(formats);
    text.setText(all);
    for (int shown = wrap(width); shown < all.size();) {
      all = all.left(shown - 1).trimmed() + QChar(0x2026);
      text.setText(all);
      shown = wrap(width);
    }
  }
  /// How many letters the lines hold.
  int wrap(double width) {
    int end = 0;
    text.beginLayout();
    for (int i = 0; i < mostLines; i++) {
      QTextLine line = text.createLine();
      if (!line.isValid()) break;
      line.setLineWidth(std::max(1., width));
      line.setPosition({0, i * look().lineHeight + look().glyphShift});
      end = line.textStart() + line.textLength();
    }
    text.endLayout();
    return end;
  }
};

}  // namespace

SearchSnippet::SearchSnippet(QQuickItem* parent) : PictureItem(parent) {
  connect(&Theme::instance(), &Theme::changed, this, &SearchSnippet::repaint);
}

QList<SearchSnippet::Piece> SearchSnippet::piecesOf(const QString& snippet) {
  static const QRegularExpression speaker(QStringLiteral("^([^\\[\\]【】]{1,40}?):\\s"));
  QList<Piece> pieces;
  qsizetype at = 0;
  if (!snippet.startsWith(QLatin1String("...")))
    if (const auto named = speaker.match(snippet); named.hasMatch()) {
      pieces.append({named.captured(1) + QStringLiteral(": "), Piece::Speaker});
      at = named.capturedEnd();
    }
  while (at < snippet.size()) {
    const qsizetype begin = snippet.indexOf(hitBegins, at), end = snippet.indexOf(hitEnds, begin + 1);
    if (begin < 0 || end < 0) {
      pieces.append({snippet.mid(at)});
      break;
    }
    if (begin > at) pieces.append({snippet.mid(at, begin - at)});
    if (end > begin + 1) pieces.append({snippet.mid(begin + 1, end - begin - 1), Piece::Hit});
    at = end + 1;
  }
  return pieces;
}

void SearchSnippet::setSnippet(const QString& snippet) {
  if (snippet == snippet_) return;
  snippet_ = snippet;
  pieces_ = piecesOf(snippet);
  fit();
  repaint();
  Q_EMIT snippetChanged();
}

void SearchSnippet::geometryChange(const QRectF& now, const QRectF& before) {
  PictureItem::geometryChange(now, before);
  if (now.width() != before.width()) fit();
}

void SearchSnippet::fit() {
  const int lines = pieces_.isEmpty() ? 0 : Laid(pieces_, width()).text.lineCount();
  setImplicitHeight(std::ceil(lines * look().lineHeight));
}

void SearchSnippet::paint(QPainter& painter) const {
  const Laid laid(pieces_, width());
  painter.setPen(Qt::NoPen);
  painter.setBrush(hitFill);
  for (const auto& [start, length] : laid.hits)
    for (int i = 0; i < laid.text.lineCount(); i++) {
      const QTextLine line = laid.text.lineAt(i);
      const int from = std::max(start, line.textStart());
      const int to = std::min(start + length, line.textStart() + line.textLength());
      if (from >= to) continue;
      const double left = line.cursorToX(from), right = line.cursorToX(to);
      painter.drawRoundedRect(QRectF(left - 1, i * look().lineHeight, right - left + 2, look().lineHeight), 4,
                              4);
    }
  laid.text.draw(&painter, {});
}
