#pragma once

#include "backend/speaking/full_sound.h"
#include "core/wire/speech_messages.h"

/// The place of new words between others, to tell how they are heard there.
class HeardPlace {
 public:
  explicit HeardPlace(const SpeechRequest& request);

  /// Logarithms, 0 at best.
  struct Clarity {
    double text = 0;    ///< The chance that the words are understood. Their sentence helps with that.
    double sounds = 0;  ///< How well their sounds are heard,
    std::vector<float> eachSound = {};  ///< and each of them.
  };
  /// Of a take of the words. Throws std::runtime_error.
  Clarity clarityOf(const SpokenTake& take) const;

 private:
  SpeechSamples before_, after_;
  QString text_, textBefore_;
};
