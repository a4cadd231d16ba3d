#pragma once

#include "backend/assistant/language/requests/correction_words.h"

/// Some words whose label is wrong: "the ad is labelled Ann, but our sponsor Max read it". The label is hers,
/// too, so that nobody gets another name.
struct LabelledPart {
  Target words;
  QString speaker;  ///< who really said them; empty where that isn't clear
};

std::optional<LabelledPart> labelledPartIn(const Grammar& grammar, const CorrectionWords& here, int begin,
                                           int end);
