#pragma once

#include "backend/speech/moonshine.h"

/// All words of a stretch, each where it is said, and "uh" where somebody does hesitate. Throws
/// std::runtime_error without the acoustic model.
QList<SpokenWord> placedWords(SpeechView stretch, const WrittenSpeech& speech);
