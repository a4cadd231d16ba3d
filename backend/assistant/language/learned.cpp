#include "backend/assistant/language/learned.h"

#include <QDataStream>
#include <cmath>

#include "backend/assistant/language/wish_numbers.h"
#include "backend/assistant/learning/learned_wishes.h"

const Learned& learned() {
  static const Learned learned = [] {
    QByteArray bytes = learnedWishes().toByteArray();
    Learned learned;
    for (int view = 0; view < kViews; ++view) learned.wishes.push_back(Classifier::readFrom(bytes));
    learned.texts = Classifier::readFrom(bytes);
    QDataStream rest(bytes);
    rest >> learned.examples >> learned.companions;
    return learned;
  }();
  return learned;
}

std::vector<float> Learned::wishesOf(const QStringList& signs) const {
  const Hints hints = hintsOf(signs);
  std::vector<float> scores;
  for (const Classifier& view : wishes) {
    const std::vector<float> likely = view(hints);
    scores.resize(likely.size());
    for (size_t i = 0; i < likely.size(); ++i) scores[i] += std::log(likely[i] + 1e-9F) / kViews;
  }
  makeShares(scores);
  return scores;
}

bool isCommon(const Word& word) {
  const QString sign = signsOf({word}, QStringList(), QStringList()).value(0);
  return std::ranges::binary_search(learned().companions, companionOf(sign, 0));
}

QString putRight(const QString& word) {
  constexpr qsizetype kShortest = 4, kLongest = 20;
  const auto isKnown = [](const QString& word) { return learned().wishes[0].knows(hintOf(word)); };
  if (word.size() < kShortest || word.size() > kLongest || !word[0].isLower() || isKnown(word)) return word;
  for (qsizetype i = 0; i + 1 < word.size(); ++i) {  // Two letters have changed places.
    QString other = word;
    std::swap(other[i], other[i + 1]);
    if (isKnown(other)) return other;
  }
  for (const qsizetype taken : {1, 0})  // One is wrong or too much, or one is missing.
    for (qsizetype i = 1; word.size() > kShortest && i + taken <= word.size(); ++i) {
      if (const QString other = QString(word).remove(i, taken); isKnown(other)) return other;
      for (char16_t letter = u'a'; letter <= u'z'; ++letter)
        if (const QString other = QString(word).replace(i, taken, QChar(letter)); isKnown(other))
          return other;
    }
  return word;
}
