#pragma once

#include <QHash>
#include <QStringList>
#include <functional>
#include <vector>

#include "backend/assistant/passage_judge.h"

// Which passage of a recording a description means: "the bit where Tom's phone rings", "the ad".

/// A sentence of the recording
struct SpokenSentence {
  QString text;
  QString speaker = {};
  double startMs = 0;
  double endMs = 0;
};

/// Some sentences in a row, and how likely a description means just them
struct Passage {
  qsizetype begin = 0;
  qsizetype end = 0;  ///< the one behind the last
  float likely = 0;
};

/// All stretches that could be meant are candidates, and a small network ranks them. It has learned from
/// examples (`learning/passages`) how passages begin and end, and `things.txt` tells what people say when it
/// is about something.
class PassageFinder {
 public:
  explicit PassageFinder(const QList<SpokenSentence>& spoken);

  /// The likeliest passages, in order. All together are `isThere`.
  QList<Passage> find(const QString& description, qsizetype most = 5) const;
  /// How likely it is that a description means anything here
  float isThere(const QString& description) const;
  /// Whether it names something that people may talk about: "grandma", and not "literally"
  static bool isThing(const QString& text);
  /// Whether one of its words is only spelled nearly as it is said
  bool hasSlip(const QString& description) const;
  /// The sentences that speak of it, wherever they are
  QList<qsizetype> mentions(const QString& description) const;

 private:
  friend class PassageLearner;
  struct Asked;
  /// Gets each candidate with its signs. The first one is no passage: nothing here is meant.
  using UseCandidate = std::function<void(const Passage&, const PassageSigns&)>;
  void candidates(const QString& description, const UseCandidate& use) const;

  using Roots = std::vector<int>;  ///< the words of a sentence, by their numbers
  Asked understood(const QString& description) const;
  /// How much of some words is said again there
  float shared(const Roots& words, qsizetype begin, qsizetype end) const;
  /// Whether some sentences speak of the same as others
  float cohesion(std::pair<qsizetype, qsizetype> some, std::pair<qsizetype, qsizetype> others) const;
  /// Where a phrase is said
  std::vector<qsizetype> placesOf(const QString& phrase) const;
  float rarity(size_t count) const;
  /// What tells that something else begins there
  PassageSigns borderSigns(qsizetype at) const;

  QList<SpokenSentence> spoken_;
  QHash<QString, QStringList> names_;   ///< of the speakers, word for word
  std::vector<Roots> words_, telling_;  ///< all of them, and those that tell what it is about
  QHash<QString, int> roots_;
  QStringList vocabulary_;
  std::vector<std::vector<qsizetype>> places_;  ///< the sentences that have a word
  std::vector<std::vector<int>> topics_;        ///< of a sentence: the rows of `things.txt` that it touches
  std::vector<std::vector<float>> happens_;     ///< how much speaks for each thing that happens in recordings
  std::vector<float> tells_, news_;             ///< how much a sentence tells, and how much of it is new
  std::vector<float> borders_;                  ///< how likely something else begins there
  float talk_ = 0;                              ///< how often the speaker changes
  std::vector<std::array<bool, 4>> marks_;      ///< Resumes, interrupts, goes on, opens
};
