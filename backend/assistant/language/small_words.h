#pragma once

#include <QSet>

#include "backend/assistant/language/request.h"
#include "backend/assistant/language/words.h"

// Words that a request is searched for one by one, as in "no, the other one". The lexicon has those that ask
// for something.

/// In one text, with blanks between them.
using SmallWords = const char*;

/// Whether a word is one of them.
bool isOneOf(const Word& word, SmallWords list);
/// Whether any word is one of them.
bool hasAny(const Words& words, SmallWords list);
/// Whether nothing else is said.
bool areAll(const Words& words, SmallWords list);

/// Some words of a request.
struct WordRange {
  int begin = 0;
  int end = 0;
  bool has(int at) const { return at >= begin && at < end; }
};

inline bool isTool(const Step& step, std::initializer_list<std::string_view> tools) {
  return std::ranges::find(tools, std::string_view(step.tool)) != tools.end();
}
