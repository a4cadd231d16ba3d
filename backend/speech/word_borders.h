#pragma once

#include <memory>

#include "backend/speech/moonshine.h"

struct ps_decoder_s;

/// Finds where words that were heard begin and end. For one thread. Throws std::runtime_error when its model
/// can't be loaded.
class WordBorders {
 public:
  WordBorders();

  /// All words of a stretch, each where it is, and "uh" where somebody does hesitate.
  QList<SpokenWord> placed(SpeechView stretch, const WrittenSpeech& speech);

 private:
  /// The decoder's word for one that was written. Empty when that has no sound.
  QByteArray knownFor(const QString& written);
  /// Whether a way through the sound was found. A way is given up where it is less likely than the best one
  /// by more than the beam.
  bool decode(SpeechView stretch, const QList<QByteArray>& words, const WrittenSpeech& speech, double beam);

  std::shared_ptr<ps_decoder_s> decoder_;
};
