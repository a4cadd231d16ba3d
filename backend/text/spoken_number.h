#pragma once

#include <QStringList>

constexpr qsizetype kLongestNumber = 10;  ///< In words

/// A number as it is written, and how many words it was in. It's one word, as it was, where there is none.
struct WrittenNumber {
  QString text;
  qsizetype words = 1;
};

/// Of the words of a phrase, the number with which it begins: "thirty" as "30", "nineteen eighty four" as
/// "1984", "15 percent" as "15%". What is less than ten stands in letters.
WrittenNumber numberAt(const QStringList& phrase);
