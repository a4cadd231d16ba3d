#pragma once

#include <QString>

/// How many words a text has.
int countSelectionWords(const QString& text);

/// One correction takes at most this many words, ...
inline constexpr int kMaxCorrectWords = 3;
/// ... a paste that synthesised speech speaks this many.
inline constexpr int kMaxInpaintPasteWords = 5;

inline bool isWithinCorrectWordLimit(const QString& text) {
  return countSelectionWords(text) <= kMaxCorrectWords;
}
/// Looks at no more of the text than it must: a clipboard can be large.
bool isWithinInpaintPasteLimit(const QString& text);
/// The most words that a spoken paste may put in place of this many.
int inpaintWordCapFor(int words);

/// Why a text can't replace this many words. Empty when it can.
QString validateReplacementText(const QString& text, int selectedWords);
