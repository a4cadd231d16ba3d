#pragma once

#include <QByteArray>
#include <array>
#include <optional>

#include "backend/speech/speech_sound.h"
#include "core/wire/transcript.h"

/// What is known of a voice: the sums of its cepstra and of their products. Prints add up, so one type serves
/// a word, a turn, a speaker, and the voice that is kept for an account.
struct VoicePrint {
  static constexpr int size = 24;
  static constexpr int framesPerSecond = 100;
  double frames = 0;
  std::array<float, size> sums{};
  std::array<float, size*(size + 1) / 2> products{};  ///< The lower triangle, row by row.

  /// What `addVoices` adds, for telling the speakers of one recording apart: it isn't kept for an account.
  static constexpr int heardSize = 48;
  std::array<float, heardSize> heard{};  ///< All 0 where Moonshine isn't installed.

  VoicePrint& operator+=(const VoicePrint& other);
  double seconds() const { return frames / framesPerSecond; }
  /// How much its sound changes: the cepstra's variances, added up.
  double variety() const;

  QByteArray toBytes() const;
  /// Nothing for what is no print.
  static std::optional<VoicePrint> fromBytes(const QByteArray& bytes);
};

/// One print for each of the words, which lie in `sound`. Can be called stretch by stretch.
std::vector<VoicePrint> printsOfWords(SpeechView sound, const QList<SpokenWord>& words);
