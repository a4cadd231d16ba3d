#pragma once

#include <QHash>
#include <QString>
#include <mutex>
#include <vector>

#include "engine/edit/append_only.h"

namespace engine {

/// What a word's text says to somebody who searches it.
struct WordFacts {
  uint32_t word = 0;        ///< equal words have equal numbers: case and punctuation around them don't count
  uint32_t hesitation = 0;  ///< the same for "um" and "ummm"; 0: it is a word with a meaning
  bool opensWithMark = false;
  bool endsWithMark = false;
  bool endsSentence = false;
  bool asks = false;  ///< ends with a question mark
};

/// Where a text begins and ends without the punctuation around it.
std::pair<qsizetype, qsizetype> spokenPart(const QString& text);

/// The words of all texts of a project. It reads each text once. Any thread.
class Vocabulary {
 public:
  explicit Vocabulary(const AppendOnly<QString>& texts) : texts_(texts) {}

  /// By the number of the text, for the texts up to `count`.
  const AppendOnly<WordFacts>& facts(uint32_t count) const;
  /// The words of a phrase; the number is UINT32_MAX for one that no text has.
  std::vector<WordFacts> wordsOf(const QString& phrase) const;

 private:
  static constexpr uint32_t kUnknown = UINT32_MAX;

  template <class NumberOf>
  static WordFacts read(const QString& text, NumberOf numberOf);

  const AppendOnly<QString>& texts_;
  mutable std::mutex mutex_;
  mutable AppendOnly<WordFacts> facts_;
  mutable QHash<QString, uint32_t> numbers_;
};

}  // namespace engine
