#pragma once

#include <QStringList>

/// "Zero" to "twenty", and the tens from there on
inline const QStringList& numberWords() {
  static const QStringList words =
      QStringLiteral(
          "zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen "
          "sixteen seventeen eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety")
          .split(u' ');
  return words;
}

/// What such a word is worth; below 0 where it is another one
inline int worthOf(const QString& word) {
  constexpr int kTwenty = 20;
  const int place = int(numberWords().indexOf(word));
  return place <= kTwenty ? place : kTwenty + (place - kTwenty) * 10;
}
