#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// Whether a word of a clause isn't what the lexicon takes it for: "half a second" halves nothing, and "the
/// show" opens nothing.
bool isMeantOtherwise(const Grammar& grammar, const Span& clause, int at, int meaning);
/// "Remove the noise and | pause": it is said to the player.
bool isPauseOrdered(const Words& words, const Span& clause, int at);
