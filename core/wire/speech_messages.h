#pragma once

#include "core/wire/transcript.h"

/// Body of POST /api/speech/: a text to be spoken in place of other words, and how it is spoken around them.
struct SpeechRequest {
  static constexpr qsizetype longestText = 1000;  ///< Bytes, with what stands before and after it.
  static constexpr qsizetype mostNeighbours = 24;
  static constexpr int longestSound = 30'000;  ///< ms
  static constexpr int mostTakes = 7, mostAtOnce = 3;

  QString before;  ///< Its sentence up to the place: it and `after` shape the melody, and aren't spoken.
  QString text;
  QString after;
  QByteArray sound;              ///< One channel, 16 bits, 16,000 samples a second.
  QList<SpokenWord> neighbours;  ///< Words of the same speaker, in milliseconds of the sound.
  QList<int> takes;              ///< Numbers from 0 on. Each gives another take, and always the same one.

  Json toJson() const;
  /// Throws JsonError for more than the above allows, and for a word outside the sound.
  static SpeechRequest fromJson(const Json& json);
};

/// One reading of the text.
struct SpokenTake {
  QByteArray sound;  ///< In the same form.
  QList<SpokenWord>
      words;  ///< One for each piece of the text between blanks; without length if it has no sound.
};

struct SpeechAnswer {
  QList<SpokenTake> takes;

  Json toJson() const;
  /// Throws JsonError for a word outside its sound.
  static SpeechAnswer fromJson(const Json& json);
};
