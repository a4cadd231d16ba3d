#pragma once

#include <QStringView>

/// The marks that end a sentence behind a text's last word, also where a quotation or a bracket closes behind
/// them. Empty when the sentence goes on.
inline QStringView sentenceEnd(QStringView text) {
  constexpr QStringView marks = u".!?…", closing = u"\"'”’“‘»«)] ";
  while (!text.isEmpty() && closing.contains(text.back())) text.chop(1);
  qsizetype first = text.size();
  while (first > 0 && marks.contains(text[first - 1])) --first;
  return text.sliced(first);
}

inline bool endsSentence(QStringView text) { return !sentenceEnd(text).isEmpty(); }
