/*
 * Counts the words of a text, split at white space, and checks them against limits that depend on
 * how many words are selected.
 */
#include "ui_kit/views/editor/model/correct_validation.h"

#include <algorithm>

namespace {

constexpr int kLongestWord = 45;

/// Calls word(text) for each word, until it answers false.
template <class Word>
void forEachWord(QStringView text, Word word) {
  for (qsizetype at = 0; at < text.size();) {
    while (at < text.size() && text[at].isSpace()) ++at;
    const qsizetype start = at;
    while (at < text.size() && !text[at].isSpace()) ++at;
    if (at > start && !word(text.mid(start, at - start))) return;
  }
}

}  // namespace

int countSelectionWords(const QString& text) {
  int count = 0;
  forEachWord(text, [&](QStringView) { return ++count, true; });
  return count;
}

bool isWithinInpaintPasteLimit(const QString& text) {
  int count = 0;
  // Stops at the first word over the limit, so a huge paste isn't read to its end.
  forEachWord(text, [&](QStringView) { return ++count <= kMaxInpaintPasteWords; });
  return count <= kMaxInpaintPasteWords;
}

// Twice the selection, within 3 and 10: one word allows 3, four allow 8, seven allow 10.
int inpaintWordCapFor(int words) { return std::clamp(2 * std::max(words, 1), 3, 10); }

QString validateReplacementText(const QString& text, int selectedWords) {
  // Has no upper bound, unlike inpaintWordCapFor(): seven words allow 14 here.
  const int cap = std::max(2 * std::max(selectedWords, 1), 3);
  int count = 0;
  qsizetype longest = 0;
  forEachWord(text, [&](QStringView word) {
    ++count;
    // Stays at the first word that is too long; until then it is just the latest length. Lengths
    // of 3, 50 and 60 report 50.
    if (longest <= kLongestWord) longest = word.size();
    return true;
  });
  if (count > cap)
    return QStringLiteral("Max %1 words for this selection (you have %2).").arg(cap).arg(count);
  if (longest > kLongestWord)
    return QStringLiteral("One word is %1 chars (max %2).").arg(longest).arg(kLongestWord);
  return {};
}
