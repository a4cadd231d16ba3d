#pragma once

#include <initializer_list>

#include "backend/speech/speech_sound.h"

constexpr int kMsPerFrame = 10;

/// The shape of a sound's spectrum in each frame: `size` figures, one frame after the other. The settings are
/// those of the analysis, each name followed by its value.
std::vector<float> cepstraOf(SpeechView sound, size_t size, std::initializer_list<const char*> settings);
