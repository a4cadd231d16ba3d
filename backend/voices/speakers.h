#pragma once

#include "backend/voices/voice_print.h"

/// Sets every word's speaker, numbered in the order of their first words, and returns the speakers' prints. A
/// voice with less than 8 seconds of speech, 4 in a short talk, or 3 % of a long recording, goes to its
/// neighbours.
std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints);

/// About 0 for one voice, mostly above 0.45 for two. It doesn't grow with the amount of speech.
double voiceDistance(const VoicePrint& one, const VoicePrint& other);
