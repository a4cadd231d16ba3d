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
  bool isPlural = false;    ///< all the "you know"s
  bool isGuessed = false;   ///< Its key is another word than the one that was written.
  QStringList rivals = {};  ///< It is misspelled, and may be any of these.

  QChar initial() const { return text.isEmpty() ? QChar() : text[0]; }  ///< None for a break.
  bool is(const char* word) const {
    return !key.isEmpty() && key[0] == QLatin1Char(*word) && key == QLatin1String(word);
  }
};

inline bool isAny(const Word& word, std::initializer_list<const char*> keys) {
  return std::ranges::any_of(keys, [&](const char* key) { return word.is(key); });
}

/// Splits a request, typed or dictated. "3dB" is two words, "50%" is "50 percent", "-2" is "minus 2", and
/// punctuation is a break.
QList<Word> wordsOf(const QString& request);
/// A text as people compare it: without case, punctuation and quotation marks.
QString plainText(const QString& text);

/// How many letters are wrong, missing or too much, or have changed places with the next one
int slipsBetween(QStringView word, QStringView right);
/// There is one slip: "sponser". Short words may be others.
bool isMisspelled(QStringView word, QStringView right);

/// "the starter" as "starter"
QString withoutArticle(const QString& text);
/// "Bob's" as "Bob"
QString withoutPossessive(const QString& name);

/// A quantity that begins at some word.
struct Quantity {
  double value = 0;
  int length = 0;  ///< in words
};

using Words = QList<Word>;

/// Some words of a request
struct Span {
  int begin = 0;
  int end = 0;
  int size() const { return end - begin; }
  bool isEmpty() const { return begin >= end; }
  bool has(int at) const { return at >= begin && at < end; }
};

bool isNumber(const QString& word);                            ///< "two", "third"
bool isUnit(const QString& word);                              ///< "secs"
std::optional<Quantity> numberAt(const Words& words, int at);  ///< "2.5", "twenty five", "one and a half"
std::optional<Quantity> ordinalAt(const Words& words,
                                  int at);  ///< "2nd", "third"; "last" is -1, "last but one" -2
/// In milliseconds: "1:30", "half a second", "2 minutes 10".
std::optional<Quantity> durationAt(const Words& words, int at);
/// A moment of the recording, in milliseconds: what durationAt() reads, and "1:30" alone.
std::optional<Quantity> clockAt(const Words& words, int at);
std::optional<Quantity> percentAt(const Words& words, int at);
std::optional<Quantity> decibelsAt(const Words& words, int at);  ///< "-3 dB", "3 decibels"
std::optional<Quantity> lufsAt(const Words& words, int at);
std::optional<Quantity> factorAt(const Words& words, int at);  ///< "1.5x", "twice", "half"
