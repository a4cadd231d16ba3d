#pragma once

#include "backend/speaking/full_sound.h"
#include "core/wire/speech_messages.h"

/// The place of new words between others, to tell how they are heard there.
class HeardPlace {
 public:
  explicit HeardPlace(const SpeechRequest& request);

  /// How clearly a take of the words is understood, as the logarithm of a chance. Throws std::runtime_error.
  double clarityOf(const SpokenTake& take) const;

 private:
  SpeechSamples before_, after_;
  QString text_, textBefore_;
};
