#include "ui_kit/utils/search_match.h"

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
