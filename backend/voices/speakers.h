#pragma once

#include "backend/voices/voice_print.h"

/// Sets every word's speaker, numbered in the order of their first words, and returns the speakers' prints.
/// Whoever says only little of a long recording goes to others. `cuts` are the words at which another stretch
/// begins that was heard by itself. Where it is known at which microphone each word was said, nobody is at
/// two of them.
std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints,
                                          const std::vector<qsizetype>& cuts = {},
                                          const std::vector<size_t>& microphones = {});
