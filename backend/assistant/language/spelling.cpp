/*
 * Corrects misspelt words of a request towards the vocabulary that requests use, and judges by
 * frequency whether words are English or describe somebody. spelledRight hands plain words that
 * are no known names to meantBy, which looks for one clearly best word a single slip away. The
 * vocabulary comes from the meanings table and is gathered on first use, together with its
 * frequencies. The English model is shared by all checks and likewise created once.
 */
#include "backend/assistant/language/spelling.h"

#include "backend/assistant/language/meanings.h"
#include "backend/speech/english.h"

namespace {

const English& english() {
  static const English english;
  return english;
}

/// How often English has a word: 0 for one that it doesn't have.
double frequencyOf(const QString& word) {
  constexpr double kRarest = 1.01e-7;
  const double frequency = english().frequency(word);
  return frequency > kRarest ? frequency : 0;
}

/// The words of which known requests are made, with how often they are used
const QHash<QString, double>& knownWords() {
  static const QHash<QString, double> words = [] {
    QHash<QString, double> words;
    static const QStringList quantities = {
        "one two three four five six seven eight nine ten first second third last "
        "seconds minutes minute sentence words decibels percent"};
    for (const QString& phrase : meanings().keys() + quantities)
      for (const QString& word : phrase.split(u' '))
        if (!words.contains(word)) words[word] = frequencyOf(word);
    for (const QStringList& names : meanings())
      for (const QString& name : names) words[name] = frequencyOf(name);
    return words;
  }();
  return words;
}

/// Empty where there is none, or the word may be right.
QString meantBy(const QString& written) {
  constexpr qsizetype kShortest = 3;
  constexpr double kRare = 1e-6, kClearly = 100;
  const double own = frequencyOf(written);
  // These stay as written: "to" is too short to judge, a known word needs no help, and one above
  // 1e-6 is common enough to be meant.
  if (written.size() < kShortest || knownWords().contains(written) || own > kRare) return {};
  QString best;
  double most = 0;
  int likeliest = 0;
  bool isClear = true;
  for (const auto& [word, frequency] : knownWords().asKeyValueRange()) {
    // With own at 0, a candidate of any frequency above 0 passes; one that English doesn't have
    // never does, since 0 <= 0 skips it.
    if (word.size() < kShortest || std::abs(word.size() - written.size()) > 1 ||
        frequency <= kClearly * own || slipsBetween(written, word) > 1)
      continue;
    // Letters change places, or are left out, more often than one is too much.
    const bool isSwapped = word.size() == written.size() && std::ranges::is_permutation(word, written);
    // 2 for the same letters in another order, 1 for "secnds" meaning "seconds" or for one wrong
    // letter, 0 for a letter too many as in "secondss".
    const int likely = isSwapped ? 2 : word.size() >= written.size() ? 1 : 0;
    const bool isShort = std::min(word.size(), written.size()) <= kShortest;
    if ((isShort && !isSwapped) || likely < likeliest) continue;
    const bool isOther = likely == likeliest && !best.isEmpty() && meaningsOf(best) != meaningsOf(word);
    // A likelier kind of slip starts afresh. Within one kind, a candidate of another meaning
    // leaves the result unclear, and then nothing is corrected.
    isClear = likely > likeliest || (isClear && !isOther);
    if (likely > likeliest || frequency > most) {
      best = word;
      most = frequency;
    }
    likeliest = likely;
  }
  return isClear ? best : QString();
}

}  // namespace

Words spelledRight(Words words, const QStringList& names) {
  constexpr int kMostSlips = 8;  // A text of other words is no request.
  const QStringList known = wordsOfNames(names);
  int slips = 0;
  for (Word& word : words) {
    if (word.kind != Word::Kind::Plain || !word.key[0].isLetter() ||
        known.contains(withoutPossessive(word.key)))
      continue;
    // After eight corrections the remaining words stay as written, while the earlier corrections
    // are kept.
    const QString meant = slips < kMostSlips ? meantBy(word.key) : QString();
    if (meant.isEmpty()) continue;
    word.key = meant;
    ++slips;
  }
  return words;
}

bool isDescribing(const QString& word) {
  constexpr std::pair<const char*, double> kUsual[] = {{"very", 0.1}, {"a", 3.2}, {"the", 4.5}};
  return std::ranges::any_of(kUsual, [&](const auto& usual) {
    return english().affinity(QLatin1StringView(usual.first), word) > usual.second;
  });
}

bool isEnglish(const Words& words) {
  constexpr int kFewest = 3;
  constexpr double kUsual = 1e-5;
  int all = 0, known = 0;
  for (const Word& word : words) {
    const QString written = word.text.toLower();  // Not what it was taken for
    const bool isName = word.begin > 0 && word.initial().isUpper();
    if (word.kind != Word::Kind::Plain || !written[0].isLetter() || isName) continue;
    ++all;
    known += frequencyOf(written) > kUsual || meanings().contains(written);
  }
  // Two known words of four pass, as 4 >= 4, but two of five don't. Fewer than three counted words
  // are too little to judge by and pass.
  return all < kFewest || 2 * known >= all;
}
