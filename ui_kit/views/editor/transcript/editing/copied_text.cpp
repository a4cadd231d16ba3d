#include "ui_kit/views/editor/transcript/editing/copied_text.h"

#include <QStringList>
#include <QTextBoundaryFinder>

QString textToSpeak(const QString& clipboard) {
  QStringList spoken;
  for (const QString& line : clipboard.split(u'\n')) {
    const QString text = line.trimmed();
    const bool namesSpeaker =
        text.size() > 2 && text.startsWith(u'[') && text.indexOf(u']') == text.size() - 1;
    if (!namesSpeaker) spoken << text;
  }
  return spoken.join(u' ').simplified();
}

QString quoteForNotice(const QString& text) {
  constexpr int longest = 48, shortest = 32;
  QString quote = text.simplified();
  if (quote.isEmpty()) return {};
  if (quote.size() > longest) {
    const qsizetype blank = quote.lastIndexOf(u' ', longest - 1);
    qsizetype end = blank;
    if (blank <= shortest) {
      QTextBoundaryFinder letters(QTextBoundaryFinder::Grapheme, quote);
      letters.setPosition(longest);
      end = letters.isAtBoundary() ? longest : letters.toPreviousBoundary();
    }
    quote.truncate(end);
    quote = quote.trimmed() + u'…';
  }
  return u'"' + quote + u'"';
}
