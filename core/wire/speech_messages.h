#pragma once

#include <utility>

#include "core/wire/transcript.h"

/// Body of POST /api/speech/: a text to be spoken in place of other words, and how it is spoken around them.
struct SpeechRequest {
  /// Bytes, with what stands before and after it. The neighbours together have as many.
  static constexpr qsizetype longestText = 1000;
  static constexpr qsizetype mostNeighbours = 24;
  static constexpr int longestSound = 30'000, longestOld = 10'000;  ///< ms
  static constexpr int mostTakes = 7, mostAtOnce = 3;

  QString before;  ///< Its sentence up to the place: it and `after` shape the melody, and aren't spoken.
  QString text;
  QString after;
  QByteArray sound;              ///< One channel, 16 bits, 16,000 samples a second.
  QList<SpokenWord> neighbours;  ///< Words of the same speaker, in milliseconds of the sound.
  /// Numbers from 0 on. Each gives another take, and always the same one. None: only the voice is learnt, for
  /// the next request.
  QList<int> takes;

  // For the speaker's own voice. Without these a stock voice speaks.
  QString recording = {}, speaker = {};     ///< Ids: who says it in which recording.
  qint64 place = 0;                         ///< Where the text belongs in the sound, in milliseconds.
  std::pair<qint64, qint64> replaced = {};  ///< Where the old words are in the recording.
  /// The old words, and what is beside them, as full as the recording: one channel, 16 bits, 48,000 samples a
  /// second. The new ones are said as they were.
  QByteArray old = {};
  std::pair<qint64, qint64> oldWords = {};  ///< Where they are in it, in milliseconds.

  Json toJson() const;
  /// Throws JsonError for more than the above allows, and for a word outside the sound.
  static SpeechRequest fromJson(const Json& json);
};

/// One reading of the text.
struct SpokenTake {
  QByteArray sound;  ///< One channel, 16 bits.
  /// One for each piece of the text between blanks; without length if it has no sound.
  QList<SpokenWord> words;
  int samplesPerMs = 16;  ///< Or 48, where it is as full as the recording.
};

struct SpeechAnswer {
  QList<SpokenTake> takes;

  Json toJson() const;
  /// Throws JsonError for a word outside its sound, or out of order.
  static SpeechAnswer fromJson(const Json& json);
};
