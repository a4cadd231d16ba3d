#include "ui_kit/utils/search_match.h"

#include <QFontMetricsF>
#include <cmath>

namespace {

constexpr QChar ellipsis(u'…');

/// Views draw their texts without hinting.
QFontMetricsF metricsOf(QFont font) {
  font.setHintingPreference(QFont::PreferNoHinting);
  return QFontMetricsF(font);
}

double paddingOf(qsizetype piece) { return piece % 2 == 1 ? 2 * SearchMatch::padding() : 0; }

QStringList piecesInOneLine(QString label, const QString& query) {
  return highlightSearchMatch(label.replace(u'\n', u' '), query);
}

}  // namespace

QStringList highlightSearchMatch(const QString& label, const QString& query) {
  QStringList pieces;
  qsizetype from = 0;
  while (!query.isEmpty()) {
    const qsizetype at = label.indexOf(query, from, Qt::CaseInsensitive);
    if (at < 0) break;
    pieces << label.mid(from, at - from) << label.mid(at, query.size());
    from = at + query.size();
  }
  return pieces << label.mid(from);
}

double SearchMatch::widthOf(const QString& label, const QString& query, const QFont& font) {
  const QFontMetricsF metrics = metricsOf(font);
  const QStringList all = piecesInOneLine(label, query);
  double width = 0;
  for (qsizetype i = 0; i < all.size(); i++) width += metrics.horizontalAdvance(all[i]) + paddingOf(i);
  return std::ceil(width);
}

QStringList SearchMatch::pieces(const QString& label, const QString& query, const QFont& font, double width) {
  const QStringList all = piecesInOneLine(label, query);
  if (widthOf(label, query, font) <= width) return all;
  const QFontMetricsF metrics = metricsOf(font);
  QStringList shown;
  double room = width;
  for (const QString& piece : all) {
    room -= paddingOf(shown.size());
    if (metrics.horizontalAdvance(piece + ellipsis) > room) {
      const QString cut = metrics.elidedText(piece + ellipsis, Qt::ElideRight, room);
      if (cut.size() > 1) shown << cut.chopped(1);
      break;
    }
    room -= metrics.horizontalAdvance(piece);
    shown << piece;
  }
  if (shown.size() % 2 == 0) shown << QString();
  shown.last() += ellipsis;
  return shown;
}
