#pragma once

#include "backend/processing/speech_audio.h"
#include "core/wire/transcript.h"

/// Finds the English words of a recording, offline, on several threads. Their speaker is the first one. Fewer
/// than all when `isCancelled` says so. Throws when the language model can't be loaded.
QList<SpokenWord> recognizeSpeech(SpeechAudio& audio, const std::function<bool()>& isCancelled);
