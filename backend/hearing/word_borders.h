#pragma once

#include "backend/speech/moonshine.h"
#include "backend/speech/speech_sounds.h"

/// Where a voice says something that wasn't written, in milliseconds. Up to `border` it sounds more like the
/// end of the word before, and from there like the beginning of the next.
struct UnwrittenVoice {
  qint64 start, end, border;
};

/// What was written, each word where it is said. What nobody said is left out. Throws std::runtime_error
/// without Moonshine.
QList<SpokenWord> placedWords(SpeechView stretch, WrittenSpeech speech,
                              std::vector<UnwrittenVoice>* unwritten = nullptr);

/// Which part of a sound of speech is said in each frame: its place in `SoundFits`. Nothing where the sound
/// is too short for the words.
std::vector<size_t> soundsSaid(const WrittenSpeech& speech, const std::vector<SoundFits>& fits);
