#pragma once

#include <QString>

/// A text as it is shown: a stranger's may have megabytes, and laying those out would hold up the window.
inline QString shownText(const QString& text, qsizetype longest = 10'000) {
  if (text.size() <= longest) return text;
  return text.left(longest - text[longest - 1].isHighSurrogate()) + u'…';
}
