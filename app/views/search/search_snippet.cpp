/*
 * Splits a snippet into speaker, plain text and hits, and draws them as wrapped lines.
 * `setSnippet` stores the pieces, and `fit` and `paint` both lay them out through `linesOf`, so
 * the measured height matches what is drawn. The pieces hold no colours: these are looked up at
 * each layout, which is why a repaint is enough when the theme changes.
 */
#include "app/views/search/search_snippet.h"

#include <QRegularExpression>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/marked_lines.h"

namespace {

constexpr int mostLines = 2;
constexpr QChar hitBegins(0x3010), hitEnds(0x3011);  // 【 and 】

const TextStyle& look() { return TextStyles::instance().bodyRegularS; }

MarkedLines linesOf(const QList<SearchSnippet::Piece>& pieces, double width) {
  using Piece = SearchSnippet::Piece;
  const Theme& theme = Theme::instance();
  QList<MarkedLines::Piece> marked;
  for (const Piece& piece : pieces)
    marked.append({piece.text, piece.kind == Piece::Speaker ? theme.textPrimary() : theme.textSecondary(),
                   piece.kind == Piece::Hit, piece.kind == Piece::Speaker});
  return {marked, look(), mostLines, width};
}

}  // namespace

SearchSnippet::SearchSnippet(QQuickItem* parent) : PictureItem(parent) {
  connect(&Theme::instance(), &Theme::changed, this, &SearchSnippet::repaint);
}

QList<SearchSnippet::Piece> SearchSnippet::piecesOf(const QString& snippet) {
  // The name is the shortest run of 1 to 40 characters before a colon and white space, so "10:30"
  // alone names nobody. Brackets are left out, so a name can't reach across a hit.
  static const QRegularExpression speaker(QStringLiteral("^([^\\[\\]【】]{1,40}?):\\s"));
  QList<Piece> pieces;
  qsizetype at = 0;
  if (!snippet.startsWith(QLatin1String("...")))
    if (const auto named = speaker.match(snippet); named.hasMatch()) {
      pieces.append({named.captured(1) + QStringLiteral(": "), Piece::Speaker});
      at = named.capturedEnd();
    }
  while (at < snippet.size()) {
    // "Ann: we 【met】 today" gives the speaker "Ann: ", then "we ", the hit "met" and " today". An
    // unpaired mark leaves the rest as plain text, mark included, and an empty pair adds nothing.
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
  // The text wraps by width, so only a new width can change the height. `fit` sets just the
  // implicit height.
  if (now.width() != before.width()) fit();
}

void SearchSnippet::fit() {
  setImplicitHeight(pieces_.isEmpty() ? 0 : std::ceil(linesOf(pieces_, width()).height()));
}

void SearchSnippet::paint(QPainter& painter) const { linesOf(pieces_, width()).draw(painter); }
