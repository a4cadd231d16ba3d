/*
 * Unpacks the classifiers and tables linked into the program and tells from them how well words
 * fit a wish.
 */
#include "backend/assistant/language/learned.h"

#include <cmath>

/// What `learn_wishes` has written. The linker calls it so.
extern "C" const char _binary_learned_start[], _binary_learned_end[];

const Learned& learned() {
  static const Learned learned = [] {
    // The reads must follow the order in which the data was written. They run once, at the first
    // call.
    QDataStream stream(QByteArray(_binary_learned_start, _binary_learned_end - _binary_learned_start));
    Learned learned;
    for (Classifier& view : learned.wishes) stream >> view;
    stream >> learned.texts >> learned.examples >> learned.companions;
    return learned;
  }();
  return learned;
}

QList<float> Learned::wishesOf(const QStringList& signs) const {
  const Hints hints = hintsOf(signs);
  std::vector<float> scores;
  for (const Classifier& view : wishes) {
    const std::vector<float> likely = view(hints);
    // Adding logarithms multiplies the views, so a single view that finds a wish unlikely pulls it
    // down strongly. The 1e-9 keeps a zero from becoming minus infinity.
    scores.resize(likely.size());
    for (size_t i = 0; i < likely.size(); ++i) scores[i] += std::log(likely[i] + 1e-9F) / kViews;
  }
  makeShares(scores);
  return {scores.begin(), scores.end()};
}

// The binary search needs companions in ascending order.
bool goesWith(const QString& sign, int wish) {
  return std::ranges::binary_search(learned().companions, companionOf(sign, wish));
}

bool isCommon(const Word& word) {
  return goesWith(signsOf({word}, QStringList(), QStringList()).value(0), 0);
}
