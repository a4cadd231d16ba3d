/*
 * Looks words up in a blank-separated list by walking its text in place, and asks the same about
 * whole requests.
 */
#include "backend/assistant/language/words/small_words.h"

bool SmallWords::holds(QStringView word) const {
  for (const char* one = list_; *one != '\0';) {
    qsizetype same = 0;
    while (same < word.size() && word[same] == QLatin1Char(one[same])) ++same;
    one += same;
    // The list's word must end here too, so "to" isn't found in "too".
    if (same == word.size() && (*one == ' ' || *one == '\0')) return true;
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
