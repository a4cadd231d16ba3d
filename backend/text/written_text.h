#pragma once

#include <vector>

#include "core/wire/transcript.h"

/// What a recogniser heard, as one hand writes it. Sentences end with a sign and begin with a capital,
/// numbers from ten on stand in digits, and a full stop ends nothing but a sentence. A number of several
/// words becomes one word: it is cut as a whole. `cuts`: the words at which the recogniser began anew, whose
/// capital and the sign before say little. A recogniser that writes neither signs nor capitals gets them from
/// the pauses and the changes of speaker.
QList<SpokenWord> writtenText(const QList<SpokenWord>& heard, const std::vector<qsizetype>& cuts = {});
