#pragma once

#include <QString>

#include "core/state/edit_result.h"

/// What became of words that are to be spoken by synthesised speech.
struct SpeechResult {
  EditResult outcome = EditResult::Applied;
  bool isOffline = false;  ///< It failed for want of a connection.
  int maximumWords = 0;    ///< It was refused: no more than these fit there.
  bool isTold = false;     ///< The user knows already why it didn't work.
  QString failure = {};    ///< What went wrong in the engine, in its words.

  /// Of several, those that would follow aren't tried any more.
  bool endsAll() const { return outcome == EditResult::Cancelled || isOffline; }

  bool operator==(const SpeechResult&) const = default;
};
