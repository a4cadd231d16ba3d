#pragma once

#include <memory>

#include "backend/speech/speech_sound.h"
#include "core/wire/transcript.h"

struct ps_decoder_s;

/// Finds where words that were heard begin and end, and the hesitations between them. For one thread. Throws
/// std::runtime_error when its model can't be loaded.
class WordBorders {
 public:
  WordBorders();

  /// All words of a stretch, each where it is, and "uh" where somebody hesitates. The words are in lower
  /// case.
  QList<SpokenWord> placed(SpeechView stretch, const QList<SpokenWord>& words);

 private:
  /// What is said without a pause is sought around where it was heard, and closer where noise draws it away.
  QList<SpokenWord> placed(SpeechView stretch, const QList<SpokenWord>& words, int pause);
  QList<SpokenWord> aligned(SpeechView stretch, const QList<SpokenWord>& words, qint64 from, qint64 to);

  std::shared_ptr<ps_decoder_s> decoder_;
};
