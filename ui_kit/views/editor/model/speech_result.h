#pragma once

#include "core/state/edit_result.h"

/// What became of words that are to be spoken by synthesised speech.
struct SpeechResult {
  EditResult outcome = EditResult::Applied;
  bool isOffline = false;  ///< It failed for want of a connection.
  int maximumWords = 0;    ///< It was refused: no more than these fit there.

  bool operator==(const SpeechResult&) const = default;
};
