#pragma once

#include "backend/assistant/language/requests/correction_words.h"
#include "backend/assistant/language/requests/known_requests.h"

/// What somebody puts right in some words
struct ToldCorrection {
  int cost = 0;
  Reading reading = {};
  std::vector<std::pair<int, int>> texts = {};  ///< Where it names what is said.
};

/// What two texts, a speaker and a name, or some words and a speaker tell by standing beside each other:
/// "“patience” can't be right, he's saying “persistence”", "name tag for Bob: João", "“weigh everything”:
/// credit Ann with it". Around them there may be only what people say of such things.
class Contrasts {
 public:
  /// All must outlive it.
  Contrasts(const Grammar& grammar, const CorrectionWords& here, const KnownRecording& recording);

  std::optional<ToldCorrection> read(int begin, int end) const;

 private:
  class Reader;
  enum class Kind {
    Idle,   ///< It belongs to what is said around texts and names.
    Text,   ///< It may be a text or a name itself.
    Other,  ///< Something else is asked for, or not everywhere.
  };

  const Grammar& grammar_;
  const CorrectionWords& here_;
  const KnownRecording& recording_;
  std::vector<Kind> kinds_;  ///< by word
  std::vector<int> idle_;    ///< How many words say nothing there
};
