#include "backend/text/written_words.h"

QString written(QString spoken) {
  if (spoken == u"i" || spoken.startsWith(u"i'")) spoken[0] = u'I';
  return spoken;
}

QString joined(const QString& one, const QString& other) {
  return one + (one.isEmpty() || other.isEmpty() ? "" : " ") + other;
}
