#pragma once

#include "backend/assistant/language/classifier.h"
#include "backend/assistant/language/words.h"

/// Names, and the words that they consist of
struct Names {
  Names(const QStringList& names, bool (*isCommon)(const Word&) = nullptr)  // NOLINT: they are the same.
      : names(names), isCommon(isCommon) {
    for (const QString& name : names) words << wordsOf(name);
  }
  QStringList names;
  QList<Words> words = {};
  bool (*isCommon)(const Word&);  ///< Whether requests have that word also where nobody is called so
};
/// What some words are to a classifier, from one to another, and whom or which version they name
struct Sign {
  int begin = 0;
  int end = 0;
  QString name = {};
  QString text = {};
  bool isSlip = false;  ///< The name is only spelled nearly so.

  bool has(int at) const { return begin <= at && at < end; }
};
/// "removing", "removes", "removed" as "remov"
QString stemOf(QString word);
/// What a request's words are to a classifier: names, numbers and quoted texts are all the same to it.
QStringList signsOf(const Words& words, const Names& speakers, const Names& versions,
                    QList<Sign>* places = nullptr);
/// The same for all that say the same, but for names, numbers, quoted texts and commas
quint64 contentOf(const QStringList& signs);
/// What tells which wish it is
Hints hintsOf(const QStringList& signs);
/// "Again", "want", "too": it tells how something is said, and not what it is about.
bool isSmallWord(const QString& sign);
bool isSmall(const Word& word);
/// "Only", "not", "back": it makes another request of one, unless something in the plan says so, too.
bool turnsRequest(const QString& sign);
/// "Only", "less", "until": those of them that no button may leave out
bool limitsRequest(const QString& sign);
/// A word that goes with a wish: one with which an example asks for it, or some of them where it turns it
uint32_t companionOf(const QString& sign, int wish);

/// What a word may be to the texts that are named: what is said there, and what else shall be
enum class TextPart { None, Begins, GoesOn, OtherBegins, OtherGoesOn };
inline constexpr int kTextParts = 5;
/// What tells that, where it is known for the word before
Hints hintsAt(const QStringList& signs, qsizetype at, int wish, TextPart before);
/// A way of telling the texts from what is said about them
struct TextParts {
  float likely = 0;                  ///< The logarithm, to compare it with the others'
  std::vector<TextPart> parts = {};  ///< for each sign
  QStringList signs = {};            ///< as they are about any text
};
/// The likeliest ways, in order: only one where it is clear
std::vector<TextParts> textPartsOf(const QStringList& signs, int wish, const Classifier& classifier);
