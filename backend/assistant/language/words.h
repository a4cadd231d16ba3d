#pragma once

#include <QList>
#include <QString>
#include <QStringList>
#include <algorithm>
#include <optional>

/// One word of a request. A text in quotation marks is one word, whatever stands in it.
struct Word {
  enum class Kind { Plain, Quoted, Break };

  Kind kind = Kind::Plain;
  QString text;  ///< As it was written.
  QString key;   ///< As it is compared. Empty unless it is plain.
  // Where it stands in the request.
  qsizetype begin = 0;
  qsizetype end = 0;
  bool isDescription = false;  ///< It is quoted, but only tells what is said.

  bool isPlain() const { return kind == Kind::Plain; }
  bool isQuoted() const { return kind == Kind::Quoted; }
  bool isBreak() const { return kind == Kind::Break; }
  bool is(const char* word) const {
    return !key.isEmpty() && key[0] == QLatin1Char(*word) && key == QLatin1String(word);
  }
};
using Words = QList<Word>;

/// Whether it is one of these words: "delete remove cut"
inline bool isAny(const Word& word, std::string_view words) {
  for (size_t at = 0, end = 0; at < words.size() && !word.key.isEmpty(); at = end + 1) {
    end = std::min(words.find(' ', at), words.size());
    if (word.key == QLatin1StringView(words.data() + at, qsizetype(end - at))) return true;
  }
  return false;
}

inline bool hasAny(const Words& words, std::string_view keys) {
  return std::ranges::any_of(words, [&](const Word& word) { return isAny(word, keys); });
}

/// Splits a request, typed or dictated: "3dB" is two words, "50%" is "50 percent", punctuation a break.
Words wordsOf(const QString& request);
/// A text as people compare it: without case, punctuation and quotation marks.
QString plainText(const QString& text);

/// There is one slip: "sponser". Short words may be others.
bool isMisspelled(QStringView word, QStringView right);

QString withoutArticle(const QString& text);
QString withoutPossessive(const QString& name);

/// A quantity that begins at some word.
struct Quantity {
  double value = 0;
  int length = 0;  ///< in words
};

std::optional<Quantity> numberAt(const Words& words, int at);  ///< "2.5", "twenty five", "one and a half"
/// "2nd", "third"; "last" is -1, "last but one" -2
std::optional<Quantity> ordinalAt(const Words& words, int at);
std::optional<Quantity> clockAt(const Words& words, int at);  ///< "1:30", in milliseconds
