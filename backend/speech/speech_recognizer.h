#pragma once

#include <memory>

#include "backend/speech/speech_sound.h"
#include "core/wire/transcript.h"

struct ps_decoder_s;

/// Hears English, offline. For one thread. Throws std::runtime_error when its model can't be loaded.
class SpeechRecognizer {
 public:
  SpeechRecognizer();

  /// The words of a whole stretch, in milliseconds of it. A hesitation is the word "uh". What was heard
  /// before doesn't change them.
  QList<SpokenWord> words(SpeechView stretch);

  /// Dictation: takes the next sound, and answers all that was said so far. Its last words may still change.
  QString hear(SpeechView sound);
  /// Ends the dictation with its final text.
  QString finish();

  /// How often a word in lower case occurs in English, 0 to 1.
  double frequency(const QString& word) const;

 private:
  std::shared_ptr<ps_decoder_s> decoder_;
  QString dictated_;      ///< The phrases that have ended.
  SpeechSamples phrase_;  ///< The running one.
  QString guess_;         ///< Its text so far.
  size_t unchanged_ = 0;  ///< Samples since that last changed.
};
