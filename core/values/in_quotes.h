#pragma once

#include <QString>

/// A name as it stands in an English sentence. One that is read from the right doesn't turn the sentence
/// around.
inline QString inSentence(const QString& name) {
  return name.isRightToLeft() ? QChar(0x2068) + name + QChar(0x2069) : name;
}
inline QString inQuotes(const QString& name) { return u'“' + inSentence(name) + u'”'; }
inline QString inStraightQuotes(const QString& name) { return u'"' + inSentence(name) + u'"'; }
