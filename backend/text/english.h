#pragma once

#include <QString>
#include <memory>

struct ngram_model_s;

/// What is usual in English. Throws std::runtime_error when its model can't be loaded.
class English {
 public:
  English();

  /// How often a word in lower case occurs, 0 to 1.
  double frequency(const QString& word) const;
  /// How much more often it stands right behind another word than anywhere: "deaf" behind "very".
  double affinity(const QString& before, const QString& word) const;

 private:
  double chance(const QString& word, const QString& before = {}) const;

  std::shared_ptr<ngram_model_s> model_;
};
