#pragma once

#include "backend/speech/moonshine.h"
#include "backend/speech/speech_sounds.h"

/// What is said in a stretch, each word where it is said, and "uh" where somebody does hesitate. What was
/// written, but not said, is left out. `unwritten` takes the places, without a text, where a voice says
/// something else. Throws std::runtime_error without Moonshine.
QList<SpokenWord> placedWords(SpeechView stretch, WrittenSpeech speech,
                              QList<SpokenWord>* unwritten = nullptr);

/// Which part of a sound of speech is said in each frame: its place in `SoundFits`. Nothing where the sound
/// is too short for the words.
std::vector<size_t> soundsSaid(const WrittenSpeech& speech, const std::vector<SoundFits>& fits);
