/*
 * Compares the keys of words with lists that are written as one text and split at single blanks;
 * for areAll, breaks between words don't count.
 */
#include "backend/assistant/language/small_words.h"

bool isOneOf(const Word& word, SmallWords list) {
  // Splitting an empty list still yields one empty piece, which would match.
  if (word.key.isEmpty()) return false;
  for (const QLatin1StringView one : QLatin1StringView(list).tokenize(u' '))
    if (word.key == one) return true;
  return false;
}

bool hasAny(const Words& words, SmallWords list) {
  return std::ranges::any_of(words, [&](const Word& word) { return isOneOf(word, list); });
}

bool areAll(const Words& words, SmallWords list) {
  return std::ranges::all_of(
      words, [&](const Word& word) { return word.kind == Word::Kind::Break || isOneOf(word, list); });
}
