#pragma once

#include "backend/speech/onnx_model.h"
#include "backend/voices/voice_print.h"

/// Adds to the prints of a stretch's words what a small network reads of the voices out of its `voiceStates`.
void addVoices(std::vector<VoicePrint>& prints, const QList<SpokenWord>& words,
               const OnnxModel::Tensor& states);

/// Beside a loud voice Moonshine hears a quiet one otherwise than alone. Where a stretch has both, it hears
/// their voices again, with all words equally loud.
void hearQuietVoices(std::vector<VoicePrint>& prints, const QList<SpokenWord>& words, SpeechView stretch);
