#pragma once

#include "backend/processing/speech_audio.h"
#include "backend/voices/voice_print.h"

/// What was said in a recording, and by how many voices.
struct HeardSpeech {
  QList<SpokenWord> words;  ///< Each with the number of its speaker.
  /// The words at which the recogniser began anew, in the midst of a sentence, too: the full stop before one
  /// of them, and its capital, say nothing.
  std::vector<qsizetype> cuts;
  std::vector<VoicePrint> speakers;
};

/// Listens to the English words of a recording, offline, on several threads, and tells after each stretch
/// which part of it all is heard, from 0 to 1. Hears less when `isCancelled` says so. Throws when the
/// language model can't be loaded.
HeardSpeech hearSpeech(SpeechAudio& audio, const std::function<bool()>& isCancelled,
                       const std::function<void(double)>& progressed = {});
