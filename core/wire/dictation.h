// Dictation, over a web socket of the back end. The application sends its sound in binary frames and, when it
// stops, `DictationStop`. The back end answers `DictatedWords` about once a second, and once more after the
// stop; then it closes. An account has three dictations at a time: the next one is closed at once, with a
// reason for the user.
#pragma once

#include <QString>

#include "core/values/json.h"

inline constexpr char kDictationPath[] = "/ws/dictation";
/// The sound: one channel, 16 bits, little-endian.
inline constexpr int kDictationRate = 16'000;
/// Bytes. A longer frame closes the connection.
inline constexpr quint64 kLongestDictationFrame = 1 << 20;

struct DictationStop {
  Json toJson() const;
  /// Throws JsonError for another message.
  static DictationStop fromJson(const Json& json);
};

struct DictatedWords {
  QString words;  ///< All so far, without punctuation. The last ones may still change.
  bool isFinal = false;

  Json toJson() const;
  static DictatedWords fromJson(const Json& json);
};
