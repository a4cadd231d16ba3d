#pragma once

#include <QSet>

#include "backend/assistant/language/words/words.h"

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
