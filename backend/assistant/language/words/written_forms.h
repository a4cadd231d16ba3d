#pragma once

#include "backend/assistant/language/words/words.h"

/// How somebody wants a word to be written
struct Spelling {
  enum class Kind {
    Capital,   ///< "with a capital S"
    Capitals,  ///< "in capitals"
    Small,     ///< "in lower case"
    Apart,     ///< "two words"
    Together,  ///< "as one word"
    Hyphen,    ///< "with a hyphen"
    Letters,   ///< "with an e": tells of the letters what the word has already
    Word,      ///< "F L O U R"
  };
  Kind kind;
  int length;         ///< in words
  QString word = {};  ///< what was spelled out

  /// Nothing where the spelling alone doesn't tell.
  std::optional<QString> applied(const QString& text) const;
};

std::optional<Spelling> spellingAt(const Words& words, int at, int end);

/// How far two texts are from each other by their letters: 0 for "sour dough" and "Sourdough", up to 1.
double differenceOf(const QString& one, const QString& other);
/// "Flower" and "Flour", "2018" and "2019"
bool areSpelledAlike(const QString& one, const QString& other);
/// "Change twenty nineteen to twenty eighteen", as somebody dictates it, with years in digits
QString withYears(const QString& text);
