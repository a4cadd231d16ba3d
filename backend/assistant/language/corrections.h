#pragma once

#include "backend/assistant/language/words.h"

/// What shall be written instead of what is said
struct Correction {
  QString old, now;
  float cost = 0;  ///< how unsure that is
};
/// "It's Oslo, not Bergen", "it's seven quid now", "the town is spelled Milbrook": of what is named and what
/// is said in the recording the two that are values of one thing. `spoken` as in `KnownRecording::said`
std::optional<Correction> correctionIn(const QString& request, const Words& words, const QString& spoken);
