// English, offline. Moonshine hears it where it is installed, else pocketsphinx, which gets more words wrong.
// Both throw std::runtime_error.
#pragma once

#include <memory>

#include "backend/voices/voice_print.h"
#include "core/wire/transcript.h"

/// Hears the words of recordings. For one thread.
class SpeechRecognizer {
 public:
  static std::unique_ptr<SpeechRecognizer> create();
  /// How long the stretches are in which it hears best.
  static StretchLength stretchLength();
  /// In which language a whole recording was spoken, by the words that were heard in it: "en", or "und" for
  /// any other. In doubt it's English.
  static QString languageOf(const QList<SpokenWord>& words);
  virtual ~SpeechRecognizer() = default;

  /// The words of a whole stretch, in milliseconds of it, each with the recogniser's own confidence. They
  /// have its signs and capitals, if it knows any: `writtenText` puts them in order. A hesitation is the word
  /// "uh". What was heard before doesn't change them.
  virtual QList<SpokenWord> words(SpeechView stretch) = 0;
  /// One print for each of the words that it has just heard in the stretch.
  virtual std::vector<VoicePrint> prints(SpeechView stretch, const QList<SpokenWord>& words) const {
    return printsOfWords(stretch, words);
  }
};

/// Text that grows while somebody speaks. For one thread at a time.
class Dictation {
 public:
  static std::unique_ptr<Dictation> create();
  virtual ~Dictation() = default;

  /// Takes the next sound, and answers all that was said so far. Its last words may still change.
  virtual QString hear(SpeechView sound) = 0;
  /// Ends the dictation with its final text.
  virtual QString finish() = 0;
};
