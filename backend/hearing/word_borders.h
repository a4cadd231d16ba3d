#pragma once

#include "backend/speech/moonshine.h"
#include "backend/speech/speech_sounds.h"

/// What was written, each word where it is said. What nobody said is left out. Whoever asks for `unwritten`
/// gets "uh" among the words where somebody hesitates, and in `unwritten` the places, without a text, where a
/// voice says something else. Throws std::runtime_error without Moonshine.
QList<SpokenWord> placedWords(SpeechView stretch, WrittenSpeech speech,
                              QList<SpokenWord>* unwritten = nullptr);

/// Which part of a sound of speech is said in each frame: its place in `SoundFits`. Nothing where the sound
/// is too short for the words.
std::vector<size_t> soundsSaid(const WrittenSpeech& speech, const std::vector<SoundFits>& fits);
