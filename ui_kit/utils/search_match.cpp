#include "ui_kit/utils/search_match.h"

#include "core/values/search_text.h"

QStringList highlightSearchMatch(const QString& label, const QString& query) {
  const QString text = searchText(label), wanted = searchText(query);
  QStringList pieces;
  qsizetype from = 0;
  while (!query.isEmpty()) {
    const qsizetype at = text.indexOf(wanted, from);
    if (at < 0) break;
    pieces << label.mid(from, at - from) << label.mid(at, query.size());
    from = at + query.size();
  }
  return pieces << label.mid(from);
}
