#pragma once

#include "backend/speech/speech_sound.h"

/// Speech that is to be heard by people has this many samples a millisecond: all that a recording has.
constexpr int kFullSamplesPerMs = 48, kFuller = kFullSamplesPerMs / kSpeechSamplesPerMs;

/// Such a sound as recognisers need it.
SpeechSamples asSpeech(std::span<const qint16> full);
