#include "core/values/markdown.h"

QString escapedForMarkdown(const QString& text) {
  QString escaped;
  bool isLineStart = true, isBehindDigit = false;
  for (const QChar letter : text) {
    // "- " and "2019." would begin a list.
    const bool beginsList = isLineStart && (QStringView(u"-+=").contains(letter) ||
                                            (isBehindDigit && QStringView(u".)").contains(letter)));
    if (beginsList || QStringView(u"\\`*_{}[]<>#|~&").contains(letter)) escaped += u'\\';
    escaped += letter == u'\n' ? QChar(u' ') : letter;
    isBehindDigit = letter.isDigit();
    isLineStart = isLineStart && (letter.isSpace() || isBehindDigit);
  }
  return escaped;
}
