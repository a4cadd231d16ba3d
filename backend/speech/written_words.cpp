#include "backend/speech/written_words.h"

#include <QStringList>

QString written(QString spoken) {
  if (spoken == u"i" || spoken.startsWith(u"i'")) spoken[0] = u'I';
  return spoken;
}

QString writtenText(const QString& spoken) {
  QStringList words = spoken.split(u' ');
  for (QString& word : words) word = written(word);
  return words.join(u' ');
}

QString joined(const QString& one, const QString& other) {
  return one + (one.isEmpty() || other.isEmpty() ? "" : " ") + other;
}
