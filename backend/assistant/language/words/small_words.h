#pragma once

#include <QSet>

#include "backend/assistant/language/words/words.h"

// Words that a request is searched for one by one, as in "no, the other one". The lexicon has those that ask
// for something.

/// In one text, with blanks between them.
class SmallWords {
 public:
  consteval SmallWords(const char* list) : list_(list) {
    for (const char* one = list; *one != '\0';) {
      const char* end = one;
      while (*end != ' ' && *end != '\0') ++end;
      if (end > one) marks_ |= markOf(*one, end[-1], end - one);
      one = end + int(*end == ' ');
    }
  }

  bool has(QStringView word) const {
    // Requests ask this thousands of times each, mostly for words that begin or end otherwise.
    return !word.isEmpty() &&
           (marks_ & markOf(word.front().unicode(), word.back().unicode(), word.size())) != 0 && holds(word);
  }
  QLatin1StringView text() const { return QLatin1StringView(list_); }

 private:
  static constexpr quint64 markOf(char16_t first, char16_t last, qsizetype size) {
    return quint64(1) << ((first + 5 * last + 11 * size) % 64);
  }
  bool holds(QStringView word) const;

  const char* list_;
  quint64 marks_ = 0;  ///< of all its words
};

/// Whether a word is one of them.
inline bool isOneOf(const Word& word, SmallWords list) { return list.has(word.key); }
/// Whether any word is one of them.
bool hasAny(const Words& words, SmallWords list);
/// Whether nothing else is said.
bool areAll(const Words& words, SmallWords list);
