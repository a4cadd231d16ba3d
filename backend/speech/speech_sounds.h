#pragma once

#include <QByteArrayView>
#include <array>

#include "backend/speech/onnx_model.h"
#include "backend/speech/speech_sound.h"

/// How well a frame fits the beginning, the middle and the end of each sound of speech: logarithms. Anything
/// else that a voice may say is "+SPN+".
constexpr size_t kSpeechSounds = 42, kPartsOfSound = 3;
using SoundFits = std::array<float, kSpeechSounds * kPartsOfSound>;

/// The shape of the spectrum in each frame, without what the voice, the room and the microphone add to all.
std::vector<float> levelledCepstra(SpeechView stretch);

/// Of each frame, by a small network that was taught to read them out of the recogniser's own `states`.
/// Throws std::runtime_error without it.
std::vector<SoundFits> soundFits(SpeechView stretch, const OnnxModel::Tensor& states);

/// Where a sound begins in `SoundFits`: "AH", as pocketsphinx names it.
size_t placeOfSound(QByteArrayView name);
