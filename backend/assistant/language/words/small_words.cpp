#include "backend/assistant/language/words/small_words.h"

bool isOneOf(const Word& word, SmallWords list) {
  // Requests ask this thousands of times each.
  const QChar* const key = word.key.constData();
  const qsizetype size = word.key.size();
  if (size == 0) return false;
  for (const char* one = list; *one != '\0';) {
    qsizetype same = 0;
    while (same < size && key[same] == QLatin1Char(one[same])) ++same;
    one += same;
    if (same == size && (*one == ' ' || *one == '\0')) return true;
    while (*one != ' ' && *one != '\0') ++one;
    while (*one == ' ') ++one;
  }
  return false;
}

bool hasAny(const Words& words, SmallWords list) {
  return std::ranges::any_of(words, [&](const Word& word) { return isOneOf(word, list); });
}

bool areAll(const Words& words, SmallWords list) {
  return std::ranges::all_of(
      words, [&](const Word& word) { return word.kind == Word::Kind::Break || isOneOf(word, list); });
}
