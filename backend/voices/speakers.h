#pragma once

#include "backend/voices/voice_print.h"

/// Sets every word's speaker, numbered in the order of their first words, and returns the speakers' prints.
/// Whoever says only little of a long recording goes to others.
std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints);
