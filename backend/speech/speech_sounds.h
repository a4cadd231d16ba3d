#pragma once

#include <QByteArrayView>
#include <array>

#include "backend/speech/speech_sound.h"

/// How well a frame fits the beginning, the middle and the end of each sound of speech, and what is no word:
/// logarithms.
constexpr size_t kSpeechSounds = 42, kPartsOfSound = 3;
constexpr size_t kPause = kSpeechSounds * kPartsOfSound;  ///< Within a phrase.
constexpr size_t kBreak = kPause + 1;                     ///< Between phrases: music and noise, too.
constexpr size_t kHesitation = kBreak + 1;                ///< "Uh", "um".
using SoundFits = std::array<float, kHesitation + 1>;

/// Of each frame, by the acoustic model of pocketsphinx. Throws std::runtime_error when that is incomplete.
/// At least so many frames are `spoken`: a hoarse voice is as hard to tell from music as a far one.
std::vector<SoundFits> soundFits(SpeechView stretch, size_t spoken);

/// Where a sound begins in `SoundFits`. The model names it: "AH".
size_t placeOfSound(QByteArrayView name);
