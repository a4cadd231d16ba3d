/*
 * Draws a label in one line with its matches marked. A changed property sets the implicit size
 * from the unbounded line and repaints, while painting lays the same pieces out in the item's own
 * width.
 */
#include "ui_kit/views/search_match_text.h"

#include <cmath>
#include <limits>

#include "ui_kit/theme/theme.h"
#include "ui_kit/utils/search_match.h"
#include "ui_kit/views/marked_lines.h"

SearchMatchText::SearchMatchText(QQuickItem* parent) : PictureItem(parent) {
  connect(&Theme::instance(), &Theme::changed, this, &SearchMatchText::repaint);
  connect(this, &SearchMatchText::changed, this, [this] {
    setImplicitSize(std::ceil(lines(std::numeric_limits<int>::max()).width()), look_.lineHeight);
    repaint();
  });
}

MarkedLines SearchMatchText::lines(double width) const {
  QList<MarkedLines::Piece> pieces;
  const QColor color = color_.isValid() ? color_ : Theme::instance().textPrimary();
  // Plain text and matches take turns, plain first, so the pieces at odd indexes are marked.
  for (const QString& piece : highlightSearchMatch(QString(text_).replace(u'\n', u' '), query_))
    pieces.append({piece, color, pieces.size() % 2 == 1});
  return {pieces, look_, 1, width};
}

void SearchMatchText::paint(QPainter& painter) const { lines(width()).draw(painter); }
