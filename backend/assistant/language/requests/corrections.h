#pragma once

#include "backend/assistant/language/requests/contrasts.h"

/// Reads what somebody tells to be wrong, and what is right instead, in whatever words and order it comes:
/// "he said 2019 but it was 2018", "it's Flour Power with a U", "Ann's name is written Anne", "this was Bob
/// talking, not Ann".
class RequestedCorrections {
 public:
  /// Both must outlive it.
  RequestedCorrections(const Grammar& grammar, const KnownRecording& recording)
      : grammar_(grammar),
        recording_(recording),
        here_(grammar, recording),
        contrasts_(grammar, here_, recording) {}

  using Told = ToldCorrection;
  /// `subject` is what was spoken of before.
  std::optional<Told> read(int begin, int end, const Subject& subject) const;
  /// How many words here only ask for what was told: "can you fix that in the text"
  int askingAt(int at) const { return here_.askingAt(at); }

 private:
  class Reader;

  const Grammar& grammar_;
  const KnownRecording& recording_;
  const CorrectionWords here_;
  const Contrasts contrasts_;
};
