#pragma once

#include "backend/speech/speech_sound.h"
#include "core/wire/speech_messages.h"

/// Speaks a text in a stock voice, fitted to its neighbours' pitch, pace, colour and loudness: one take for
/// each number asked for. Accents and typographic signs are read as plain letters. Throws
/// std::invalid_argument when there is nothing to speak. From many threads, one at a time.
SpeechAnswer speak(const SpeechRequest& request);
